#pragma once

#include "Provider.h"
#include "PublishedController.h"
#include "RilexMRA.h"

namespace ZMV {

class ZMV_VZStorageSpecificCollection;

// Publishes the RAID controllers with their drives, volumes and enclosures. Each pass publishes new drives, volumes and
// enclosures, and removes missing ones. Controllers are never removed. When all controllers have been published, the
// provider stops searching for more.
class ZMVRilexProvider final : public AlertingProvider {
public:
    explicit ZMVRilexProvider(Logger const& logger);

private:
    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;
    // Handles the method "Identify", which makes the lights of drives blink. The base class handles "PerformWork".
    void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                              CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result) override;

    // These functions publish the instances of a controller and of its devices. Most of the functions are defined in
    // subfolders, together with the classes of these instances. An example is drive/publishDrive.cpp.
    void publishCollection();
    PublishedController& publishController(int index, RilexController& hardware);
    void publishPackages(PublishedController& publishedController);
    void publishServerConnection(PublishedController& publishedController);
    void publishSASPorts(PublishedController& publishedController);
    void publishPools(PublishedController& publishedController);
    // Publishes the licenses when the controller reports them for the first time. They aren't updated later.
    void publishLicenses(PublishedController& publishedController);
    void publishViews(Controller const& controller);
    void publishEnclosure(PublishedController const& publishedController, PublishedEnclosure& publishedEnclosure);
    void publishDrive(PublishedController const& publishedController, PublishedDrive& publishedDrive);
    void publishStatisticsAndFirmware(PublishedController const& publishedController,
                                      PublishedDrive const& publishedDrive, RilexPhysicalDisk const& record);
    void publishCarrierFirmware(PublishedController const& publishedController, PublishedDrive const& publishedDrive);
    void publishDrivePath(PublishedController const& publishedController, PublishedDrive& publishedDrive,
                          RilexPhysicalPath const& path);
    void publishVolume(PublishedController const& publishedController, PublishedVolume& publishedVolume);

    // Each pass calls publishMissingInstances() for each device. For a new device, the function publishes all
    // instances. For a device that is already published, it adds the instances whose data was missing until now. The
    // function for drives also updates Drive::paths.
    void publishMissingInstances(PublishedController const& publishedController, PublishedEnclosure& publishedEnclosure,
                                 RilexEnclosure const& record);
    void publishMissingInstances(PublishedController const& publishedController, PublishedDrive& publishedDrive,
                                 RilexPhysicalDisk const& record);
    void publishMissingInstances(PublishedController const& publishedController, PublishedVolume& publishedVolume,
                                 RilexLogicalDisk const& record);

    // Calls updateRedundancySet() for all volumes, and then publishes the associations between drives, volumes,
    // enclosures, redundancy sets and the storage pool.
    void publishDeviceAssociations(PublishedController& publishedController);
    // Publishes the redundancy set of a volume if a spare drive of the volume is present. Removes the redundancy set if
    // no spare drive is assigned to the volume any more.
    void updateRedundancySet(PublishedController const& publishedController, PublishedVolume& publishedVolume,
                             RilexLogicalDisk const& record);
    void publishExtentAssociations(PublishedController const& publishedController);
    void publishCacheVolumeAssociations(PublishedController const& publishedController);
    void publishCageAssociations(PublishedController const& publishedController);

    // Removes all instances and publishes them again if the serial number of a controller has become known or has
    // changed. This is necessary because the serial number is part of most keys.
    void republishIfSerialNumberChanged();
    // Publishes the newest state of a controller, and raises alerts for changes since the last pass.
    void updateControllerAndRaiseAlerts(PublishedController& publishedController, Pass& pass);
    // Publishes the instances of new devices, and removes the instances of missing devices. Then publishes the
    // associations between the devices. The caller must already have removed the previous associations.
    void updateDevices(PublishedController& publishedController);
    // Publishes and removes the instances of one kind of device: drives, volumes or enclosures. `records` lists the
    // devices that are present.
    template <class Device, class Record>
    void updateDevicesOfKind(PublishedController const& publishedController, std::map<RilexIdentity, Device>& devices,
                             std::vector<Record> const& records);

    // Locked while the method "Identify" makes lights blink. If a controller hangs, the lock isn't released, and
    // further calls of the method fail after 15 seconds.
    HardwareMutex _identifyMutex;
    std::unique_ptr<InternalRilexControllerMRA> const _adapter;
    std::map<int, PublishedController> _controllers; // the key is Controller::index
    // The associations that publishDeviceAssociations() has published for all controllers. Each pass replaces them.
    Members _deviceAssociations;
    bool _areAllControllersPublished = false;
    // Null if the first call of _cmpiManagedInstanceFactory() has shown that the server has no RAID controllers. If
    // only a later call shows this, the collection is hidden instead.
    ZMV_VZStorageSpecificCollection* _collection = nullptr;
};

} // namespace ZMV
