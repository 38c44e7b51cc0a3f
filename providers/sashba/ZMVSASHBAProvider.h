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

// Publishes the SAS adapters with their volumes, enclosures and drives, which the library calls "LogDrv", "Box" and
// "PhyDrv". An adapter's volumes and enclosures are those that it has when it is first read as a whole, and until then
// those that could be read; drives come and go.
class ZMVSASHBAProvider final : public AlertingProvider {
public:
    ZMVSASHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

private:
    using Instances = CmpiManagedInstanceCollection::Members;

    // What is published of a thing, beside the record that tells how it is.
    struct Volume {
        SasLogDrvRecord& record;
        ZMV_SASStorageVolume const& storageVolume;
        ZMV_SASStorageRedundancySet const* redundancySet; // only with a spare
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
        Instances instances;
    };
    struct Hba {
        SasHbaRecord& record;
        bool complete;    // it was read as a whole
        unsigned answers; // how much of it was read
        ZMV_SASArraySystem const& arraySystem;
        ZMV_SASArrayController const& arrayController;
        ZMV_SASSCSIProtocolController const& scsiProtocolController;
        ZMV_SASPrimordialPool const& primordialPool;
        ZMV_SASPrimordialPoolNoRaid const& primordialPoolNoRaid;
        ZMV_SASStoragePool const& storagePool;
        Instances instances = {}; // with those of its volumes and enclosures
        std::vector<Volume> volumes = {};
        std::vector<Enclosure> enclosures = {};
        std::map<uint32_t, Drive> drives = {}; // by number

        // Whether it was read in part and tells more now: then it is published anew.
        bool isOutdated() const { return !complete && record.answers > answers; }
        std::string name() const { return "HBA " + std::to_string(record.controllerIndex); } // for the log
    };

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    // Reads the adapters and publishes what is new of them.
    void _followAdapters();
    void _removeHba(Hba const& hba);
    void _createHba(SasHbaRecord& record); // with its volumes and enclosures
    Hba _createHbaInstances(SasHbaRecord& record);
    Volume _createLogDrvInstances(Hba const& hba, SasLogDrvRecord& record);
    Enclosure _createEnclosureInstances(Hba const& hba, SasBoxRecord& record);
    ZMV_SASDiskDrive const& _createPhyDrvInstances(Hba const& hba, SasPhyDrvRecord const& record);
    void _allotExtent(Hba const& hba, SasPhyDrvRecord const& record, ZMV_SASStorageExtent const& extent);
    void _createCarrierInstances(Hba const& hba, SasPhyDrvRecord const& record, ZMV_SASDiskDrive const& diskDrive);
    // Removes the drives that have gone, and publishes those that have come.
    void _checkDiskHotplug(Hba& hba);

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
