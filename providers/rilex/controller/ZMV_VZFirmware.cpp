/*
 * Describes the firmware of a controller from the controller's data, with a fixed OK status that
 * does not depend on this data.
 */
#include "ZMV_VZFirmware.h"

namespace ZMV {

void ZMV_VZFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const data = _controller.getData();
    addFirmwareProperties(instance, "Array Controller Firmware",
                          getValue(data, &RilexControllerData::getManufacturer).value_or(""));
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, "Array Firmware Status: OK"});
    if (auto const version = getValue(data, &RilexControllerData::getFWVersion))
        addVersion(instance, *version);
    // Without a known model, both the element name and the target model are left out.
    if (auto const model = getValue(data, &RilexControllerData::getModel)) {
        instance.addProperty("ElementName", *model);
        addFirmwareTargetModel(instance, *model, "Storage Controller");
    }
}

} // namespace ZMV
