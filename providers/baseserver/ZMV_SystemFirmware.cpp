#include "ZMV_SystemFirmware.h"

namespace ZMV {

using Image = SFWMRADataObject;

void ZMV_SystemFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("Manufacturer", "JQ");
    instance.addProperty("IsEntity", true);
    addSoftwareKind(instance, SoftwareKind::bios, "System Firmware");
    addState(instance, {operationalStatus::ok, "System Firmware Status: OK"});
    addIfKnown(instance, "Caption", _image, &Image::getSFWCaption);
    if (auto const name = valueOf(_image, &Image::getSFWElementName))
        addEach(instance, {"Name", "ElementName", "Description"}, *name);
    if (auto const version = valueOf(_image, &Image::getSFWVersion))
        addVersion(instance, *version);
    if (auto const family = valueOf(_image, &Image::getSFWIdentityInfo)) {
        instance.addProperty("IdentityInfoValue", textArray({*family}));
        instance.addProperty("IdentityInfoType", textArray({"CIM:SoftwareFamily"}));
    }
    if (auto const released = valueOf(_image, &Image::getSFWReleaseDate))
        instance.addProperty("ReleaseDate", CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), *released));
}

} // namespace ZMV
