#pragma once

#include "Provider.h"
#include "PublishedController.h"
#include "RilexMRA.h"

namespace ZMV {

class ZMV_VZStorageSpecificCollection;

// Publishes the RAID controllers with their drives, volumes and enclosures. The adapter searches for controllers only
// until it has succeeded once. But drives, volumes and enclosures can be added or removed in each pass.
class ZMVRilexProvider final : public AlertingProvider {
public:
    ZMVRilexProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

private:
    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;
    // Supports the method "Identify".
    void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                              CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result) override;

    // These functions publish the instances of a controller and of its devices. Most of them are defined in the folder
    // of the classes that they publish.
    void publishCollection();
    PublishedController& publishController(int index, RilexController& hardware);
    void publishPackages(PublishedController& publishedController);
    void publishServerConnection(PublishedController& publishedController);
    void publishSASPorts(PublishedController& publishedController);
    void publishPools(PublishedController& publishedController);
    void publishLicenses(PublishedController const& publishedController, std::vector<RilexLicense> const& licenses);
    void publishViews(Controller const& controller);
    void publishEnclosure(PublishedController const& publishedController, PublishedEnclosure& publishedEnclosure);
    void publishDrive(PublishedController const& publishedController, PublishedDrive& publishedDrive);
    void publishStatisticsAndFirmware(PublishedController const& publishedController,
                                      PublishedDrive const& publishedDrive, RilexPhysicalDisk const& record);
    void publishCarrierFirmware(PublishedController const& publishedController, PublishedDrive const& publishedDrive);
    void publishDrivePath(PublishedController const& publishedController, PublishedDrive& publishedDrive,
                          RilexPhysicalPath const& path);
    void publishVolume(PublishedController const& publishedController, PublishedVolume& publishedVolume);

    // Each pass calls these functions for each device. They publish the instances that the device doesn't have yet: all
    // of them if the device is new, otherwise those whose data the device has begun to report.
    void publishMissingInstances(PublishedController const& publishedController, PublishedEnclosure& publishedEnclosure,
                                 RilexEnclosure const& record);
    void publishMissingInstances(PublishedController const& publishedController, PublishedDrive& publishedDrive,
                                 RilexPhysicalDisk const& record);
    void publishMissingInstances(PublishedController const& publishedController, PublishedVolume& publishedVolume,
                                 RilexLogicalDisk const& record);

    // Publishes the associations between drives, volumes and enclosures. Before this, publishes or removes the
    // redundancy sets of volumes, to which some of the associations lead.
    void publishDeviceAssociations(PublishedController& publishedController);
    void updateRedundancySet(PublishedController const& publishedController, PublishedVolume& publishedVolume,
                             RilexLogicalDisk const& record);
    void publishExtentAssociations(PublishedController const& publishedController);
    void publishCacheVolumeAssociations(PublishedController const& publishedController);
    void publishCageAssociations(PublishedController const& publishedController);

    // Publishes all controllers and devices again if the serial number of a controller has become known or has changed,
    // because this number is part of most keys.
    void republishIfSerialNumberChanged();
    // Publishes the newest state of a controller, and raises alerts for all changes since the last pass.
    void updateControllerAndRaiseAlerts(PublishedController& publishedController, Pass& pass);
    // Adds and removes the instances of devices, so that they match the published state of the controller.
    // `previousState` is the state that they have matched until now.
    void updateDevices(PublishedController& publishedController, RilexState const& previousState);
    // Adds and removes the instances of all drives, all volumes or all enclosures, so that they match the records.
    template <class Device, class Record>
    void updateDevicesOfKind(PublishedController const& publishedController, std::map<RilexIdentity, Device>& devices,
                             std::vector<Record> const& records);

    std::unique_ptr<InternalRilexControllerMRA> const _adapter;
    std::map<int, PublishedController> _controllers; // by index, starting from 1
    bool _areAllControllersPublished = false;
    ZMV_VZStorageSpecificCollection* _collection = nullptr; // null or hidden if there are no controllers
};

} // namespace ZMV
