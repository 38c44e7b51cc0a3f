#include "ZMV_PowerSupplyModule.h"

namespace ZMV {

void ZMV_PowerSupplyModule::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    PluggedModule::addProperties(instance);
    addIfKnown(instance, "PartNumber", _supply->data, &PowerSupplyMRADataObject::getPowerSupplyPartNumber);
    addIfKnown(instance, "SerialNumber", _supply->data, &PowerSupplyMRADataObject::getPowerSupplySerialNumber);
}

} // namespace ZMV
