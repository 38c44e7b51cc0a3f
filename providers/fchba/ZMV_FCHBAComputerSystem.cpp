#include "ZMV_FCHBAComputerSystem.h"

namespace ZMV {

void ZMV_FCHBAComputerSystem::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addEach(instance, {"Caption", "ElementName"}, "Fibre Channel System");
    instance.addProperty("NameFormat", "Other");
    addFixedState(instance);
    instance.addProperty("Dedicated", numberArray({0})); // to nothing
    instance.addProperty("OtherIdentifyingInfo", textArray({_uuid}));
    instance.addProperty("IdentifyingDescriptions", textArray({"VRT:GUID"}));
    auto const status = _ports.empty() ? operationalStatus::unknown : worstOf(_ports);
    addOperationalStatus(instance, {{status, opstatusToString(status)}});
}

} // namespace ZMV
