#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZSCSIProtocolController.h"
#include "ZMV_VZStoragePool.h"
#include "ZMV_VZStorageSetting.h"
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
    publish<ZMV_VZSCSIProtocolControllerStorageVolume>(*published.protocolController, storageVolume,
                                                       record.getLogicalVolumeNumber());
    publish<ZMV_VZStorageVolumeStorageSetting>(storageVolume, publish<ZMV_VZStorageSetting>(volume));
    publish<ZMV_VZStoragePoolStorageVolume>(*published.pool, storageVolume, published.controller);
    device.volume = &storageVolume;
}

// Pairs that form later are not published.
void ZMVRilexProvider::publishCacheVolumes(PublishedController const& published,
                                           std::vector<RilexLogicalDisk> const& volumes)
{
    using enum RilexLogicalDiskVolumeTypeEnum;
    auto const volumeOf = [&](RilexLogicalDisk const& record) -> ZMV_VZStorageVolume const& {
        return *published.volumes.at(record.identity()).volume;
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
