#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZSCSIProtocolController.h"
#include "ZMV_VZStoragePool.h"
#include "ZMV_VZStorageSetting.h"
#include "ZMV_VZStorageVolume.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishMissing(PublishedController const& published, PublishedVolume& device,
                                      RilexLogicalDisk const& record)
{
    if (device.volume)
        return;
    device.volume = std::make_shared<Volume>(published.controller, record);
    publishVolume(published, device);
}

void ZMVRilexProvider::publishVolume(PublishedController const& published, PublishedVolume& device)
{
    auto const& volume = device.volume;
    auto& storageVolume = publish<ZMV_VZStorageVolume>(volume);
    publish<ZMV_VZArraySystemStorageVolume>(*published.arraySystem, storageVolume);
    publish<ZMV_VZSCSIProtocolControllerStorageVolume>(*published.protocolController, storageVolume,
                                                       volume->first.getLogicalVolumeNumber());
    publish<ZMV_VZStorageVolumeStorageSetting>(storageVolume, publish<ZMV_VZStorageSetting>(volume));
    publish<ZMV_VZStoragePoolStorageVolume>(*published.pool, storageVolume, published.controller);
    device.storageVolume = &storageVolume;
}

// Pairs that form later are not published.
void ZMVRilexProvider::publishCacheVolumes(PublishedController const& published,
                                           std::vector<RilexLogicalDisk> const& volumes)
{
    using enum RilexLogicalDiskVolumeTypeEnum;
    auto const volumeOf = [&](RilexLogicalDisk const& record) -> ZMV_VZStorageVolume const& {
        return *published.volumes.at(record.identity()).storageVolume;
    };
    for (auto const& served : volumes) {
        for (auto const& cacheVolume : volumes) {
            if (served.getLogicalVolumeType() == data && cacheVolume.getLogicalVolumeType() == cache &&
                served.getRelatedLUN() == cacheVolume.getLogicalVolumeNumber())
                publish<ZMV_VZCacheVolumeStorageVolume>(volumeOf(cacheVolume), volumeOf(served));
        }
    }
}

} // namespace ZMV
