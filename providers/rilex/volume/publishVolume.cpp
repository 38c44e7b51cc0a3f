#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZStorageVolume.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishVolume(PublishedController& published, PublishedVolume& device,
                                     RilexLogicalDisk const& record)
{
    if (device.volume)
        return;
    auto const volume = std::make_shared<Volume>(published.controller, record);
    auto& storageVolume = publish<ZMV_VZStorageVolume>(volume);
    publish<ZMV_VZArraySystemStorageVolume>(*published.arraySystem, storageVolume);
    device.volume = &storageVolume;
}

} // namespace ZMV
