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
    if (auto const name = valueOf(_image, &Image::getSFWElementName))
        addSameValue(instance, {"Name", "ElementName", "Description"}, *name);
    if (auto const version = valueOf(_image, &Image::getSFWVersion))
        addVersion(instance, *version);
    if (auto const family = valueOf(_image, &Image::getSFWIdentityInfo)) {
        instance.addProperty("IdentityInfoValue", makeStringArray({*family}));
        instance.addProperty("IdentityInfoType", makeStringArray({"CIM:SoftwareFamily"}));
    }
    if (auto const released = valueOf(_image, &Image::getSFWReleaseDate))
        instance.addProperty("ReleaseDate", CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), *released));
}

} // namespace ZMV
