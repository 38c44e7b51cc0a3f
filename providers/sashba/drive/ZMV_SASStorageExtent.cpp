#include "ZMV_SASStorageExtent.h"

namespace ZMV {

void ZMV_SASStorageExtent::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", _drive.locationText);
    instance.addProperty("Name", _drive.serialNumber);
    addOperationalStatusOnly(instance, toOperationalStatus(_drive.driveStatus));
    addFixedEnabledState(instance);
    addExtentStatus(instance, _drive.rebuilding);
    if (_drive.blockSize != 0)
        instance.addProperty("BlockSize", uint64_t{_drive.blockSize});
    if (_drive.blockCount != 0) {
        instance.addProperty("ConsumableBlocks", _drive.blockCount);
        instance.addProperty("NumberOfBlocks", _drive.blockCount);
    }
    if (!_drive.osDeviceName.empty())
        instance.addProperty("OsName", _drive.osDeviceName);
}

} // namespace ZMV
