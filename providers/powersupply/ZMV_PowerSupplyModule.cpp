#include "ZMV_PowerSupplyModule.h"

namespace ZMV {

void ZMV_PowerSupplyModule::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    PluggedModule::addProperties(instance);
    auto const numbers = _supply->data.readPartAndSerialNumber();
    if (!numbers.part.empty())
        instance.addProperty("PartNumber", numbers.part);
    if (!numbers.serial.empty())
        instance.addProperty("SerialNumber", numbers.serial);
}

} // namespace ZMV
