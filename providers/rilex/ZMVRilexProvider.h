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
    void invokeOther(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                     CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                     CmpiCpp::CmpiMethodResult& result) override;

    // Which instances there are of a controller: one source for each thing that hangs on it.
    PublishedController& publishController(int index, RilexController& hardware);
    void publishCollection();
    void publishPackages(PublishedController& published);
    void publishServerSide(PublishedController& published);
    void publishDriveSide(PublishedController& published);
    void publishPools(PublishedController& published);
    void publishLicenses(PublishedController const& published, std::vector<RilexLicense> const& licenses);
    void publishCacheVolumes(PublishedController const& published, std::vector<RilexLogicalDisk> const& volumes);
    void publishViews(Controller const& controller);
    void publishVolumeViews(Controller const& controller);
    // Called with each pass, for what is not published yet.
    void publishEnclosure(PublishedController& published, PublishedEnclosure& device, RilexEnclosure const& record);
    void publishNewEnclosure(PublishedController const& published, PublishedEnclosure& device);
    void publishDrive(PublishedController& published, PublishedDrive& device, RilexPhysicalDisk const& record);
    void publishNewDrive(PublishedController const& published, PublishedDrive& device);
    void publishFirmware(PublishedController const& published, PublishedDrive const& device);
    void publishPath(PublishedController const& published, PublishedDrive& device, RilexPhysicalPath const& path);
    void publishVolume(PublishedController& published, PublishedVolume& device, RilexLogicalDisk const& record);
    // How these hang together.
    void publishLinks(PublishedController& published);
    void linkVolumes(PublishedController& published);
    void linkCages(PublishedController& published);
    void followSpares(PublishedController const& published, PublishedVolume& device, RilexLogicalDisk const& record);

    // Publishes the newest state of a controller, and raises the alerts that follow from what is different in it.
    void takeNewState(PublishedController& published, Pass& pass);
    void followNames();
    // Brings what hangs on a controller in line with its state; before is the state that is published.
    void followDevices(PublishedController& published, RilexState const& before);
    template <class Device, class Record>
    using PublishNews = void (ZMVRilexProvider::*)(PublishedController&, Device&, Record const&);
    template <class Device, class Record>
    void follow(PublishedController& published, std::map<RilexIdentity, Device>& devices,
                std::vector<Record> const& records, PublishNews<Device, Record> publishNews);

    std::unique_ptr<InternalRilexControllerMRA> const _adapter;
    std::map<int, PublishedController> _controllers;        // by index
    bool _isComplete = false;                               // no controller is missing that the server has, or may have
    ZMV_VZStorageSpecificCollection* _collection = nullptr; // there is one unless the server has no controller
};

} // namespace ZMV
