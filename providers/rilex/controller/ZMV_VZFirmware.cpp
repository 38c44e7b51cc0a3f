#include "ZMV_VZFirmware.h"

namespace ZMV {

void ZMV_VZFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const data = _controller.data();
    addFirmware(instance, "Array Controller Firmware",
                valueOf(data, &RilexControllerData::getManufacturer).value_or(""));
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, "Array Firmware Status: OK"});
    if (auto const version = valueOf(data, &RilexControllerData::getFWVersion))
        addVersion(instance, *version);
    if (auto const model = valueOf(data, &RilexControllerData::getModel)) {
        instance.addProperty("ElementName", *model);
        addFirmwareTarget(instance, *model, "Storage Controller");
    }
}

} // namespace ZMV
