/*
 * Fills in the properties shared by both package classes, from the published data of one
 * controller.
 */
#include "ControllerPackage.h"

namespace ZMV {

void ControllerPackage::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t notApplicable = 2;
    auto const data = _controller.getData();
    auto const serialNumber = _controller.getSerialNumber();
    // A "NoSerialNum" placeholder isn't a real serial number, so SerialNumber is left out then.
    // Name still gets the placeholder, so that it has a value that includes the PCI address.
    if (!serialNumber.starts_with("NoSerialNum"))
        instance.addProperty("SerialNumber", serialNumber);
    instance.addProperty("Name", serialNumber);
    instance.addProperty("ElementName", _controller.getName());
    addIfKnown(instance, "Manufacturer", data, &RilexControllerData::getManufacturer);
    addIfKnown(instance, "Model", data, &RilexControllerData::getModel);
    addSameValue(instance, {"PartNumber", "Version"}, "N/A");
    instance.addProperty("Description", "Host Based RAID Controller");
    instance.addProperty("RemovalConditions", notApplicable);
}

} // namespace ZMV
