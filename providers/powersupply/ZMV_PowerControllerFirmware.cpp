/*
 * Describes the installed power controller firmware as a CIM instance. The status is always OK,
 * because an instance is only published once a version has been read; the version is the only
 * property value that varies.
 */
#include "ZMV_PowerControllerFirmware.h"

namespace ZMV {

void ZMV_PowerControllerFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    std::string const name = "Power controller firmware";
    ElementStatus const status = {operationalStatus::ok, name + " is installed properly"};
    addSameValue(instance, {"Name", "Caption", "ElementName"}, name);
    addAllStatusProperties(instance, status);
    instance.addProperty("Description", name + ". " + status.text);
    addVersion(instance, _version, {"MajorVersion", "MinorVersion", "RevisionNumber"});
    instance.addProperty("IsEntity", true);
    instance.addProperty("Manufacturer", "Jorvaq Company");
    addSoftwareKind(instance, SoftwareKind::firmware, "Power Controller Firmware");
}

} // namespace ZMV
