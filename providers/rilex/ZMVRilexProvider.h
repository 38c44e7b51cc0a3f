#pragma once

#include "Provider.h"
#include "PublishedController.h"
#include "RilexMRA.h"

namespace ZMV {

class ZMV_VZStorageSpecificCollection;

// Publishes the RAID controllers with all that hangs on them. The controllers are those that are found at the start;
// what hangs on them comes and goes with the passes.
class ZMVRilexProvider final : public AlertingProvider {
public:
    ZMVRilexProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

private:
    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;
    // "Identify".
    void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                              CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result) override;

    // What is published of all controllers, of each, and of what hangs on it. The functions stand beside the classes
    // that they publish.
    void publishCollection();
    PublishedController& publishController(int index, RilexController& hardware);
    void publishPackages(PublishedController& published);
    void publishServerSide(PublishedController& published);
    void publishDriveSide(PublishedController& published);
    void publishPools(PublishedController& published);
    void publishLicenses(PublishedController const& published, std::vector<RilexLicense> const& licenses);
    void publishViews(Controller const& controller);
    void publishEnclosure(PublishedController const& published, PublishedEnclosure& device);
    void publishDrive(PublishedController const& published, PublishedDrive& device);
    void publishLateFacts(PublishedController const& published, PublishedDrive const& device,
                          RilexPhysicalDisk const& record);
    void publishCarrierFirmware(PublishedController const& published, PublishedDrive const& device);
    void publishPath(PublishedController const& published, PublishedDrive& device, RilexPhysicalPath const& path);
    void publishVolume(PublishedController const& published, PublishedVolume& device);

    // Called with each pass for each device: publish what isn't published of it yet.
    void publishMissing(PublishedController const& published, PublishedEnclosure& device, RilexEnclosure const& record);
    void publishMissing(PublishedController const& published, PublishedDrive& device, RilexPhysicalDisk const& record);
    void publishMissing(PublishedController const& published, PublishedVolume& device, RilexLogicalDisk const& record);

    // How the devices hang together.
    void publishLinks(PublishedController& published);
    void followSpares(PublishedController const& published, PublishedVolume& device, RilexLogicalDisk const& record);
    void linkVolumes(PublishedController const& published);
    void linkCacheVolumes(PublishedController const& published);
    void linkCages(PublishedController const& published);

    // A controller's serial number, which is part of most keys, may become known late: then publishes all anew.
    void followNames();
    // Publishes the newest state of a controller, and raises the alerts that follow from what is different in it.
    void takeNewState(PublishedController& published, Pass& pass);
    // Brings what hangs on a controller in line with its state; before is the state that it was in line with.
    void followDevices(PublishedController& published, RilexState const& before);
    // Of one kind: removes those that the records don't name any more, or drives that have been moved, and publishes
    // what is missing.
    template <class Device, class Record>
    void follow(PublishedController const& published, std::map<RilexIdentity, Device>& devices,
                std::vector<Record> const& records);

    std::unique_ptr<InternalRilexControllerMRA> const _adapter;
    std::map<int, PublishedController> _controllers;        // by index
    bool _isComplete = false;                               // all controllers of the server are published
    ZMV_VZStorageSpecificCollection* _collection = nullptr; // there is one unless the server has no controller
};

} // namespace ZMV
