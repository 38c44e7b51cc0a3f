/*
 * Describes the firmware of a management processor as a CIM instance. Identity and name come from
 * the shared ManagementProcessor object, and the version is refreshed each time the properties are
 * built.
 */
#include "ZMV_MPFirmware.h"

namespace ZMV {

void ZMV_MPFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = MPMRADataObject;
    auto const& data = _processor->getData();
    std::string const name = "Management Processor Firmware";
    std::string family;
    data.getMPFirmwareFamily(family); // sets "Unknown" if the model is unknown

    instance.addProperty("Caption", name);
    instance.addProperty("Description", "JQ " + name);
    instance.addProperty("ElementName", family);
    instance.addProperty("Name", _processor->getProductName());
    instance.addProperty("Manufacturer", "Jorvaq");
    instance.addProperty("IdentityInfoValue", makeStringArray({"VRT:" + family}));
    instance.addProperty("IdentityInfoType", makeStringArray({"CIM:SoftwareFamily"}));
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, name + " Status: OK"});
    // Must run before the version is fetched below. If the update fails but a version is already
    // known, that version is still published. The version and release date are left out only if
    // the update fails and the version is empty.
    bool const isVersionRead = _processor->updateFirmwareVersion();
    auto const version = getValue(data, &Data::getMPFWVer).value_or("");
    if (isVersionRead || !version.empty()) {
        addVersion(instance, version);
        if (auto const released = getValue(data, &Data::getMPDate))
            instance.addProperty("ReleaseDate", CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), *released));
    }
    addSoftwareKind(instance, SoftwareKind::firmware, "JQ " + name);
}

} // namespace ZMV
