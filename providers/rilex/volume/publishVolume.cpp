#include "JQVC_VZStorageVolume.h"
#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZSCSIProtocolController.h"
#include "ZMV_VZStoragePool.h"
#include "ZMV_VZStorageSetting.h"
#include "ZMV_VZStorageVolume.h"
#include "associations.h"
#include "view.h"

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
    publish<ZMV_VZSCSIProtocolControllerStorageVolume>(*published.protocolController, storageVolume);
    publish<ZMV_VZStorageVolumeStorageSetting>(storageVolume, publish<ZMV_VZStorageSetting>(volume));
    publish<ZMV_VZStoragePoolStorageVolume>(*published.pool, storageVolume, published.controller);
    publishIn<JQVC_VZStorageVolume>(viewNameSpace, volume);
    device.storageVolume = &storageVolume;
}

} // namespace ZMV
