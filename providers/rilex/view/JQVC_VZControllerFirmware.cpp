/*
 * Publishes the firmware of a controller, with names derived from the controller's view name, and
 * takes version and manufacturer from the same copy of its data.
 */
#include "JQVC_VZControllerFirmware.h"

namespace ZMV {

void JQVC_VZControllerFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const data = _controller.hardware.getVZData();
    auto const name = "Rilex Controller " + makeViewName(_controller);
    instance.addProperty("ElementName", name);
    addSameValue(instance, {"Caption", "Name"}, name + " Firmware");
    addIfKnown(instance, "VersionString", data, &RilexControllerData::getFWVersion);
    addIfKnown(instance, "Manufacturer", data, &RilexControllerData::getManufacturer);
}

} // namespace ZMV
