#include "ZMV_PowerSupplyModule.h"

namespace ZMV {

void ZMV_PowerSupplyModule::addProperties(CmpiCpp::CmpiInstance& instance)
{
    constexpr uint16_t powerSupply = 6;
    auto const status = presentation();
    addEach(instance, {"Name", "Caption", "ElementName"}, _bay.label());
    addIfKnown(instance, "PartNumber", _supply, &PowerSupplyMRADataObject::getPowerSupplyPartNumber);
    addIfKnown(instance, "SerialNumber", _supply, &PowerSupplyMRADataObject::getPowerSupplySerialNumber);
    addHealth(instance, status);
    instance.addProperty("Description", _bay.description(status));
    addOperationalStatus(instance, status);
    addPackage(instance, powerSupply);
}

} // namespace ZMV
