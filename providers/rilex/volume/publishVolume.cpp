/*
 * Creates the object for a newly found volume and publishes its instances, both in the complete
 * model and in the view namespace. publishMissingInstances() sets the volume first, because
 * publishVolume() reads it from the same structure. The array system, protocol controller and pool
 * of the controller must already be published, because the associations refer to them.
 */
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

void ZMVRilexProvider::publishMissingInstances(PublishedController const& publishedController,
                                               PublishedVolume& publishedVolume, RilexLogicalDisk const& record)
{
    // A volume that already has its object is skipped, so repeated calls don't publish it twice.
    if (publishedVolume.volume)
        return;
    publishedVolume.volume = std::make_shared<Volume>(publishedController.controller, record);
    publishVolume(publishedController, publishedVolume);
}

void ZMVRilexProvider::publishVolume(PublishedController const& publishedController, PublishedVolume& publishedVolume)
{
    auto const& volume = publishedVolume.volume;
    auto& storageVolume = publish<ZMV_VZStorageVolume>(volume);
    publish<ZMV_VZArraySystemStorageVolume>(*publishedController.arraySystem, storageVolume);
    publish<ZMV_VZSCSIProtocolControllerStorageVolume>(*publishedController.protocolController, storageVolume);
    publish<ZMV_VZStorageVolumeStorageSetting>(storageVolume, publish<ZMV_VZStorageSetting>(volume));
    publish<ZMV_VZStoragePoolStorageVolume>(*publishedController.pool, storageVolume, publishedController.controller);
    publishIn<JQVC_VZStorageVolume>(viewNameSpace, volume);
    // Keeps a plain pointer that doesn't own the published element.
    publishedVolume.storageVolume = &storageVolume;
}

} // namespace ZMV
