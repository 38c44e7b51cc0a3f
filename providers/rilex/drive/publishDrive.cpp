#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZDiskDrive.h"
#include "ZMV_VZStorageExtent.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishDrive(PublishedController& published, PublishedDrive& device,
                                    RilexPhysicalDisk const& record)
{
    if (device.extent)
        return;
    auto const drive = std::make_shared<Drive>(published.controller, record);
    auto& system = *published.arraySystem;

    auto& diskDrive = publish<ZMV_VZDiskDrive>(drive);
    publish<ZMV_VZArraySystemDiskDrive>(system, diskDrive);

    auto& extent = publish<ZMV_VZStorageExtent>(drive);
    publish<ZMV_VZArraySystemStorageExtent>(system, extent);
    publish<ZMV_VZDiskDriveStorageExtent>(diskDrive, extent);

    device.diskDrive = &diskDrive;
    device.extent = &extent;
}

} // namespace ZMV
