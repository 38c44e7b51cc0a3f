#include "ZMV_SystemFirmware.h"

namespace ZMV {

using Image = SFWMRADataObject;

void ZMV_SystemFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("Manufacturer", "JQ");
    instance.addProperty("IsEntity", true);
    addSoftwareKind(instance, SoftwareKind::bios, "System Firmware");
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, "System Firmware Status: OK"});
    addIfKnown(instance, "Caption", _image, &Image::getSFWCaption);
    if (auto const name = getValue(_image, &Image::getSFWElementName))
        addSameValue(instance, {"Name", "ElementName", "Description"}, *name);
    if (auto const version = getValue(_image, &Image::getSFWVersion))
        addVersion(instance, *version);
    if (auto const family = getValue(_image, &Image::getSFWIdentityInfo)) {
        instance.addProperty("IdentityInfoValue", makeStringArray({*family}));
        instance.addProperty("IdentityInfoType", makeStringArray({"CIM:SoftwareFamily"}));
    }
    if (auto const released = getValue(_image, &Image::getSFWReleaseDate))
        instance.addProperty("ReleaseDate", CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), *released));
}

} // namespace ZMV
