#pragma once

#include "Provider.h"
#include "SasHbaMRA.h"

#include <map>
#include <vector>

namespace ZMV {

class ZMV_SASArrayController;
class ZMV_SASArraySystem;
class ZMV_SASDiskDrive;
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

// Publishes the SAS adapters with their volumes, enclosures and drives. An adapter's volumes and enclosures are those
// that it has when it is first read as a whole, and until then those that could be read; drives come and go.
class ZMVSASHBAProvider final : public AlertingProvider {
public:
    ZMVSASHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

private:
    using Instances = CmpiManagedInstanceCollection::Members;

    // What is published of a thing, beside the record that tells how it is.
    struct LogicalDrive {
        SasLogDrvRecord& record;
        ZMV_SASStorageVolume const& volume;
        ZMV_SASStorageRedundancySet const* redundancySet; // only with a spare
    };
    struct StorageBox {
        SasBoxRecord& record;
        ZMV_SASDriveCage const& driveCage;
        ZMV_SASStorageEnclosureProcessor const& processor;
    };
    struct PhysicalDisk {
        SasPhyDrvRecord& record;
        std::string identity; // published anew with another one
        ZMV_SASDiskDrive const& diskDrive;
        Instances instances;
    };
    struct Hba {
        SasHbaRecord& record;
        bool complete;    // it was read as a whole
        unsigned answers; // how much of it was read; published anew once there are more
        ZMV_SASArraySystem const& arraySystem;
        ZMV_SASArrayController const& arrayController;
        ZMV_SASSCSIProtocolController const& scsiProtocolController;
        ZMV_SASPrimordialPool const& primordialPool;
        ZMV_SASPrimordialPoolNoRaid const& primordialPoolNoRaid;
        ZMV_SASStoragePool const& storagePool;
        Instances instances = {}; // with those of its volumes and enclosures
        std::vector<LogicalDrive> logicalDrives = {};
        std::vector<StorageBox> storageBoxes = {};
        std::map<uint32_t, PhysicalDisk> physicalDisks = {}; // by number

        std::string name() const { return "HBA " + std::to_string(record.controllerIndex); } // for the log
    };

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    // Reads the adapters and publishes what is new of them.
    void _followAdapters();
    void _removeHba(Hba const& hba);
    Hba _createHba(SasHbaRecord& record);
    Hba _createHbaInstances(SasHbaRecord& record);
    LogicalDrive _createLogDrvInstances(Hba const& hba, SasLogDrvRecord& record);
    StorageBox _createEnclosureInstances(Hba const& hba, SasBoxRecord& record);
    ZMV_SASDiskDrive const& _createPhyDrvInstances(Hba const& hba, SasPhyDrvRecord const& record);
    void _allotExtent(Hba const& hba, SasPhyDrvRecord const& record, ZMV_SASStorageExtent const& extent);
    void _createCarrierInstances(Hba const& hba, SasPhyDrvRecord const& record, ZMV_SASDiskDrive const& diskDrive);
    void _checkDiskHotplug(Hba& hba);

    // Each raises the alerts that follow from a changed status.
    void _checkSasIndications(Pass& pass) const;
    void _checkHbaIndications(Hba const& hba, Pass& pass) const;
    void _checkPhyDrvIndications(Hba const& hba, PhysicalDisk const& disk, Pass& pass) const;
    void _checkBoxIndications(Hba const& hba, StorageBox const& box, Pass& pass) const;
    // The name is for the log.
    template <class Status>
    void _follow(Status status, Status& previous, std::string const& name, CmpiManagedInstance const& element,
                 AlertedDevice const& device, Pass& pass) const;

    SasListControl _sasListControl;
    std::map<uint32_t, Hba> _hbas;                                 // by number
    ZMV_SASStorageSpecificCollection const* _collection = nullptr; // unless there are no adapters
};

} // namespace ZMV
