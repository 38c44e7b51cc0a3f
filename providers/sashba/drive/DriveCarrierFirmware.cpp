#include "DriveCarrierFirmware.h"

namespace ZMV {

void DriveCarrierFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addFirmwareIdentity(instance, _name, _drive.productId);
    instance.addProperty("ElementName", _name);
    instance.addProperty("TargetTypes", makeStringArray({_drive.productId}));
    if (!_drive.vendorId.empty())
        instance.addProperty("Manufacturer", _drive.vendorId);
    auto const revision = _drive.*_revision;
    instance.addProperty("MajorVersion", uint16_t{revision});
    instance.addProperty("VersionString", std::to_string(revision));
    instance.addProperty("IsEntity", true);
    addOperationalStatus(instance, {{operationalStatus::ok, _name + " Status: OK"}});
    instance.addProperty("HealthState", uint16_t{5});
}

} // namespace ZMV
