#include "ZMV_MPFirmware.h"

namespace ZMV {

void ZMV_MPFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = MPMRADataObject;
    auto const& data = _processor->data();
    std::string const name = "Management Processor Firmware";
    std::string family;
    data.getMPFirmwareFamily(family); // "Unknown" when it is not

    instance.addProperty("Caption", name);
    instance.addProperty("Description", "JQ " + name);
    instance.addProperty("ElementName", family);
    instance.addProperty("Name", _processor->product());
    instance.addProperty("Manufacturer", "Jorvaq");
    instance.addProperty("IdentityInfoValue", makeStringArray({"VRT:" + family}));
    instance.addProperty("IdentityInfoType", makeStringArray({"CIM:SoftwareFamily"}));
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, name + " Status: OK"});
    bool const isRead = _processor->refreshFirmware();
    auto const version = getValue(data, &Data::getMPFWVer).value_or("");
    if (isRead || !version.empty()) {
        addVersion(instance, version);
        if (auto const released = getValue(data, &Data::getMPDate))
            instance.addProperty("ReleaseDate", CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), *released));
    }
    addSoftwareKind(instance, SoftwareKind::firmware, "JQ " + name);
}

} // namespace ZMV
