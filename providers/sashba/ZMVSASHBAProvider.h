#pragma once

#include "Provider.h"
#include "SasHbaMRA.h"

#include <map>
#include <vector>

namespace ZMV {

class ZMV_SASArrayController;
class ZMV_SASArraySystem;
class ZMV_SASDiskDrive;
class ZMV_SASDiskPhysicalPackage;
class ZMV_SASDriveCage;
class ZMV_SASPrimordialPool;
class ZMV_SASPrimordialPoolNoRaid;
class ZMV_SASSCSIProtocolController;
class ZMV_SASStorageEnclosureProcessor;
class ZMV_SASStorageExtent;
class ZMV_SASStoragePool;
class ZMV_SASStorageRedundancySet;
class ZMV_SASStorageSpecificCollection;
class ZMV_SASStorageVolume;

// Publishes the SAS adapters with their volumes, enclosures and drives, which the library calls "LogDrv", "Box" and
// "PhyDrv". Drives come and go; volumes and enclosures stay when they have gone, so that their status tells it.
class ZMVSASHBAProvider final : public AlertingProvider {
public:
    ZMVSASHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

private:
    using Instances = CmpiManagedInstanceCollection::Members;

    // What is published of a thing, beside the record that tells how it is.
    struct Volume {
        SasLogDrvRecord& record;
        ZMV_SASStorageVolume const& storageVolume;
        ZMV_SASStorageRedundancySet const* redundancySet = nullptr; // only with a spare
    };
    struct Enclosure {
        SasBoxRecord& record;
        ZMV_SASDriveCage const& driveCage;
        ZMV_SASStorageEnclosureProcessor const& processor;
    };
    struct Drive {
        SasPhyDrvRecord& record;
        std::string identity; // published anew with another one
        ZMV_SASDiskDrive const& diskDrive;
        ZMV_SASStorageExtent const& extent;
        ZMV_SASDiskPhysicalPackage const& package;
        Instances instances = {};
    };
    struct Hba {
        SasHbaRecord& record;
        std::string publishedName;
        ZMV_SASArraySystem const& arraySystem;
        ZMV_SASArrayController const& arrayController;
        ZMV_SASSCSIProtocolController const& scsiProtocolController;
        ZMV_SASPrimordialPool const& primordialPool;
        ZMV_SASPrimordialPoolNoRaid const& primordialPoolNoRaid;
        ZMV_SASStoragePool const& storagePool;
        std::map<uint32_t, Volume> volumes = {}; // this and the next two by number
        std::map<uint32_t, Enclosure> enclosures = {};
        std::map<uint32_t, Drive> drives = {};
        Instances links = {}; // between them

        std::string name() const { return "HBA " + std::to_string(record.controllerIndex); } // for the log
    };

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    // Reads the adapters and publishes what is new of them.
    void _followAdapters();
    void _followDevices(Hba& hba);
    Hba _createHbaInstances(SasHbaRecord& record);
    Volume _createLogDrvInstances(Hba const& hba, SasLogDrvRecord& record);
    Enclosure _createEnclosureInstances(Hba const& hba, SasBoxRecord& record);
    Drive _createPhyDrvInstances(Hba const& hba, SasPhyDrvRecord& record);
    void _createCarrierInstances(Hba const& hba, SasPhyDrvRecord const& record, ZMV_SASDiskDrive const& diskDrive);
    // Removes the drives that have gone, and publishes those that have come.
    void _checkDiskHotplug(Hba& hba);
    // How the devices hang together now.
    void _linkDevices(Hba& hba);
    void _allotExtent(Hba const& hba, Drive const& drive);

    // Each raises the alerts that follow from a changed status; one that isn't told is no news.
    void _checkSasIndications(Pass& pass) const;
    void _checkHbaIndications(Hba const& hba, Pass& pass) const;
    void _checkLogDrvIndications(Hba const& hba, Volume const& volume, Pass& pass) const;
    void _checkPhyDrvIndications(Hba const& hba, Drive const& drive, Pass& pass) const;
    void _checkBoxIndications(Hba const& hba, Enclosure const& enclosure, Pass& pass) const;
    // The name is for the log.
    template <class Status>
    void _follow(Status status, Status& previous, std::string const& name, CmpiManagedInstance const& element,
                 AlertedDevice const& device, Pass& pass) const;

    SasListControl _sasListControl;
    std::map<uint32_t, Hba> _hbas;                                 // by number
    ZMV_SASStorageSpecificCollection const* _collection = nullptr; // unless there are no adapters
};

} // namespace ZMV
