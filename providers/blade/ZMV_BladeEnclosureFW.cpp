/*
 * Describes the firmware of the enclosure's management module. Its status is a constant OK that
 * doesn't follow the enclosure's own status; only the name and the version come from the shared
 * Enclosure object.
 */
#include "ZMV_BladeEnclosureFW.h"

namespace ZMV {

void ZMV_BladeEnclosureFW::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    std::string const caption = "Server Blade Enclosure Firmware";
    instance.addProperty("Caption", caption);
    instance.addProperty("Description", "JQ " + caption);
    instance.addProperty("ElementName", "FWD");
    instance.addProperty("Name", _enclosure->getTitle());
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, caption + " status: OK"});
    instance.addProperty("Manufacturer", "Jorvaq");
    instance.addProperty("IdentityInfoValue", makeStringArray({"VRT:FWD"}));
    instance.addProperty("IdentityInfoType", makeStringArray({"CIM:SoftwareFamily"}));
    addSoftwareKind(instance, SoftwareKind::firmware, "JQ " + caption);
    // Until a version is known, the instance is published without one.
    if (auto const& version = _enclosure->firmware.lastKnown())
        addVersion(instance, *version);
}

} // namespace ZMV
