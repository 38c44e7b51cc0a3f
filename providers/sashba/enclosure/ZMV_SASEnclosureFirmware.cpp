#include "ZMV_SASEnclosureFirmware.h"

namespace ZMV {

// Makes the key from the current serial number at each call, because the number may still be unknown when the enclosure
// is published.
void ZMV_SASEnclosureFirmware::addKeys(CmpiCpp::CmpiObjectPath& path) const
{
    path.addKey("InstanceID", _box.serialNumber);
}

void ZMV_SASEnclosureFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addFirmwareIdentity(instance, "Storage Enclosure Firmware", _box.productId);
    if (!_box.productId.empty())
        instance.addProperty("ElementName", _box.productId);
    instance.addProperty("Manufacturer", _box.vendorId);
    if (!_box.productRevision.empty())
        addVersion(instance, _box.productRevision);
}

} // namespace ZMV
