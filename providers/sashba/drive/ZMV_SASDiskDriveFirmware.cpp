#include "ZMV_SASDiskDriveFirmware.h"

namespace ZMV {

void ZMV_SASDiskDriveFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addFirmwareIdentity(instance, "Disk Drive Firmware", _drive.productId);
    if (!_drive.productId.empty())
        instance.addProperty("ElementName", _drive.productId);
    if (!_drive.vendorId.empty())
        instance.addProperty("Manufacturer", _drive.vendorId);
    if (!_drive.firmwareRevision.empty())
        instance.addProperty("VersionString", _drive.firmwareRevision);
    instance.addProperty("IsEntity", false);
}

} // namespace ZMV
