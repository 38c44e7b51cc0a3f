/*
 * Describes the Fibre Channel system, whose status is calculated from the shared port list each
 * time the properties are added.
 */
#include "ZMV_FCHBAComputerSystem.h"

namespace ZMV {

void ZMV_FCHBAComputerSystem::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName"}, "Fibre Channel System");
    instance.addProperty("NameFormat", "Other");
    addFixedEnabledState(instance);
    instance.addProperty("Dedicated", makeUint16Array({0})); // not dedicated
    instance.addProperty("OtherIdentifyingInfo", makeStringArray({getDistinguishingKey()}));
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"VRT:GUID"}));
    // getWorstStatus() returns OK for an empty, complete list. A system without any ports must
    // show "unknown" instead, so this case is handled first.
    auto const status = _ports.empty() ? operationalStatus::unknown : getWorstStatus(_ports);
    addOperationalStatus(instance, {{status, opstatusToString(status)}});
}

} // namespace ZMV
