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

// Publishes the SAS adapters with their volumes, enclosures and drives. In the names of some functions and records, a
// volume is a "LogDrv" (logical drive), an enclosure a "Box", and a drive a "PhyDrv" (physical drive).
//
// The instances of a removed drive are removed, too, unless the drive belongs to a volume. The instances of a removed
// volume or enclosure remain, with the status "Error".
class ZMVSASHBAProvider final : public AlertingProvider {
public:
    explicit ZMVSASHBAProvider(Logger const& logger);

private:
    using Instances = CmpiManagedInstanceCollection::Members;

    // The structs Volume, Enclosure, Drive and Hba describe published devices. Each struct refers to the record of the
    // device, and to the CIM instances that associations and alerts need.
    struct Volume {
        SasLogDrvRecord& record;
        ZMV_SASStorageVolume const& storageVolume;
        ZMV_SASStorageRedundancySet const* redundancySet = nullptr; // null if the volume has no spare drive
    };
    struct Enclosure {
        SasBoxRecord& record;
        ZMV_SASDriveCage const& driveCage;
        ZMV_SASStorageEnclosureProcessor const& processor;
    };
    struct Drive {
        SasPhyDrvRecord& record;
        std::string publishedIdentity; // result of describeIdentity() when the drive was published
        ZMV_SASDiskDrive const& diskDrive;
        ZMV_SASStorageExtent const& extent;
        ZMV_SASDiskPhysicalPackage const& package;
        Instances instances = {}; // all instances that are removed together with the drive
    };
    struct Hba {
        SasHbaRecord& record;
        std::string publishedName; // value of record.name when the adapter was published
        ZMV_SASArraySystem const& arraySystem;
        ZMV_SASArrayController const& arrayController;
        ZMV_SASSCSIProtocolController const& scsiProtocolController;
        ZMV_SASPrimordialPool const& primordialPool;
        ZMV_SASPrimordialPoolNoRaid const& primordialPoolNoRaid;
        ZMV_SASStoragePool const& storagePool;
        std::map<uint32_t, Volume> volumes = {};       // the key is logDrvNumber
        std::map<uint32_t, Enclosure> enclosures = {}; // the key is boxNumber
        std::map<uint32_t, Drive> drives = {};         // the key is phyDrvNumber
        Instances relations = {};                      // all instances that _publishRelations() has published

        std::string getLogName() const { return "HBA " + std::to_string(record.controllerIndex); }
    };

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    // Reads the adapters and all devices behind them, and updates the published instances.
    void _updateAdapters();
    void _updateDevices(Hba& hba);
    Hba _createHbaInstances(SasHbaRecord& record);
    // Publishes the instances of a volume, except its redundancy set.
    Volume _createLogDrvInstances(Hba const& hba, SasLogDrvRecord& record);
    Enclosure _createEnclosureInstances(Hba const& hba, SasBoxRecord& record);
    Drive _createPhyDrvInstances(Hba const& hba, SasPhyDrvRecord& record);
    void _createCarrierFirmwareInstances(Hba const& hba, SasPhyDrvRecord const& record,
                                         ZMV_SASDiskDrive const& diskDrive);
    // Removes the instances of removed drives, and publishes new drives. Publishes a drive again if describeIdentity()
    // returns a new string for it, for example because the drive has been moved.
    void _checkDiskHotplug(Hba& hba);
    // Publishes the redundancy sets of the volumes, and the associations of drives with enclosures, pools and volumes.
    void _publishRelations(Hba& hba);
    // Publishes the associations of a drive's storage extent: with its pools, with the volume that stores data on the
    // drive, and with the redundancy set to which the drive belongs as a data drive or a spare drive. If several
    // volumes use the drive, only the first of them is considered.
    void _publishExtentAssociations(Hba const& hba, Drive const& drive);

    // Raises alerts for all devices whose status has changed since the last check. Skips devices with an unknown
    // status. When their status is known again, it is compared with the last known status.
    void _checkSasIndications(Pass& pass) const;
    // Raises an alert if the status of the adapter has changed.
    void _checkHbaIndications(Hba const& hba, Pass& pass) const;
    // Raises an alert if the status of the volume has changed.
    void _checkLogDrvIndications(Hba const& hba, Volume const& volume, Pass& pass) const;
    // Raises an alert if the status of the drive has changed.
    void _checkPhyDrvIndications(Hba const& hba, Drive const& drive, Pass& pass) const;
    // Raises an alert for each status of the enclosure (power supplies, fans, temperatures) that has changed.
    void _checkBoxIndications(Hba const& hba, Enclosure const& enclosure, Pass& pass) const;
    // Logs a change of the status, and raises the alert for the new status, if there is one. Stores the new status in
    // `previous`.
    template <class Status>
    void _raiseAlertOnChange(Status status, Status& previous, std::string const& logName,
                             CmpiManagedInstance const& element, AlertedDevice const& device, Pass& pass) const;

    SasListControl _sasListControl;
    std::map<uint32_t, Hba> _hbas; // the key is controllerIndex
    // Null if the server has no SAS adapters. If the number of adapters is unknown, the collection is published anyway,
    // because the server may have adapters.
    ZMV_SASStorageSpecificCollection const* _collection = nullptr;
};

} // namespace ZMV
