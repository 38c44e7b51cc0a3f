/*
 * Publishes SAS adapters with their volumes, enclosures and drives, and raises alerts when a
 * status changes. Each pass refreshes the adapter records, adds instances for new devices,
 * replaces drives whose identity has changed, and publishes the changeable associations again. The
 * entries in _hbas refer to records in _sasListControl and to published instances, so both must
 * exist as long as the entries. The previous statuses are kept in the records, and alerts are
 * checked after the update.
 */
#include "ZMVSASHBAProvider.h"

#include "associations.h"
#include "sasAlerts.h"

#include <algorithm>
#include <utility>

namespace ZMV {

namespace {

bool contains(std::vector<uint32_t> const& numbers, uint32_t number)
{
    return std::ranges::find(numbers, number) != numbers.end();
}

// Returns a string with the name of the drive, its location, and whether it may have a drive carrier. If this string
// changes, the drive must be published again.
std::string describeIdentity(SasPhyDrvRecord const& drive)
{
    return drive.name + " at " + drive.locationText + (mayHaveCarrier(drive) ? " in its carrier" : "");
}

} // namespace

ZMVSASHBAProvider::ZMVSASHBAProvider(Logger const& logger) : AlertingProvider(logger) {}

// Returns true even if some adapters can't be read. This function needn't be called again for these adapters, because
// each pass calls _updateAdapters(), which tries again to read and publish them.
bool ZMVSASHBAProvider::_cmpiManagedInstanceFactory()
{
    _updateAdapters();
    auto const& hbas = _sasListControl.hbaList;
    auto const controllers = _sasListControl.controllerCount.lastKnown();
    // The count is empty if the search has failed. The comparison below also keeps the unsigned
    // subtraction from wrapping: with 3 controllers and 2 list entries, the message says 1 of 3.
    if (!controllers)
        _logger.error("the search for SAS adapters has failed");
    else if (hbas.size() < *controllers)
        _logger.error("%zu of %u SAS adapters can't be opened", *controllers - hbas.size(), *controllers);
    return true;
}

uint32_t ZMVSASHBAProvider::_backgroundWorker(Pass& pass)
{
    // Must come before the alert check, which compares the new statuses and needs the paths of
    // published instances.
    _updateAdapters();
    // While indications are disabled, the check doesn't run and doesn't replace the previous
    // statuses. A later check compares with these older values.
    if (pass.indicationsEnabled)
        _checkSasIndications(pass);
    if (_collection)
        pass.collection = _collection->getInstance();
    return 0;
}

void ZMVSASHBAProvider::_updateAdapters()
{
    CreateSasLists(_sasListControl);
    UpdateSasData(_sasListControl);
    // publishedName is the name at the time of publication, while the record holds the current
    // one.
    auto const hasNewName = [](auto const& entry) { return entry.second.record.name != entry.second.publishedName; };
    // Publish all instances again if the name of an adapter has changed, because the keys of most instances contain the
    // name.
    if (std::ranges::any_of(_hbas, hasNewName)) {
        // The entries in _hbas refer to instances, so they are dropped together with them.
        // Resetting _collection makes the code below publish it again, and the loop then rebuilds
        // the adapters in the same pass.
        _hbas.clear();
        _instances.clear();
        _collection = nullptr;
    }
    bool const mayHaveAdapters =
        _sasListControl.controllerCount.lastKnown() != 0U; // also true if the number is unknown
    // The collection must exist before the loop below, because _createHbaInstances() dereferences
    // it.
    if (!_collection && mayHaveAdapters) {
        _collection = &publish<ZMV_SASStorageSpecificCollection>(_sasListControl);
        publish<ZMV_SASStorageGroupHostedCollection>(ComputerSystem(), *_collection);
    }
    for (auto& record : _sasListControl.hbaList) {
        for (auto const& description : record.newFailures)
            _logger.error("SAS adapter %u: %s can't be read", record.controllerIndex, description.c_str());
        // The explicit test is needed because the arguments of emplace() are evaluated even if the
        // key exists, which would publish the instances of a known adapter again.
        if (!_hbas.contains(record.controllerIndex))
            _hbas.emplace(record.controllerIndex, _createHbaInstances(record));
        _updateDevices(_hbas.at(record.controllerIndex));
    }
}

// Brings the devices of one adapter up to date. The steps are ordered so that old associations
// disappear before the drives they refer to, and new ones are published only when volumes,
// enclosures and drives are complete.
void ZMVSASHBAProvider::_updateDevices(Hba& hba)
{
    // std::exchange() also empties the stored list, so that it doesn't keep instances that have
    // been removed.
    _instances.remove(std::exchange(hba.relations, {}));
    // A volume whose RAID level still has its initial value is skipped and tried again in the next
    // pass. Entries are only added here: a volume that is no longer listed keeps its instances
    // until _hbas is cleared.
    for (auto& volume : hba.record.logDrvList)
        if (volume.raidLevel != SasRaidLevel{} && !hba.volumes.contains(volume.logDrvNumber))
            hba.volumes.emplace(volume.logDrvNumber, _createLogDrvInstances(hba, volume));
    for (auto& box : hba.record.boxList)
        if (!hba.enclosures.contains(box.boxNumber))
            hba.enclosures.emplace(box.boxNumber, _createEnclosureInstances(hba, box));
    _checkDiskHotplug(hba);
    // Remembers what the callback publishes, so that the next pass can remove exactly these
    // associations.
    hba.relations = getInstancesPublishedBy([&] { _publishRelations(hba); });
}

// Publishes the instances that exist once for each adapter, then the associations between them.
// The elements come first, because each association needs references to both ends. Only the
// references that volumes, drives, enclosures or alerts need later are returned.
ZMVSASHBAProvider::Hba ZMVSASHBAProvider::_createHbaInstances(SasHbaRecord& record)
{
    using Pool = ZMV_SASStorageCapabilities::Pool;
    auto const& system = publish<ZMV_SASArraySystem>(record);
    auto const& controller = publish<ZMV_SASArrayController>(record);
    auto const& package = publish<ZMV_SASPhysicalPackage>(record);
    auto const& portController = publish<ZMV_SASPortController>(record);
    auto const& port = publish<ZMV_SASDAPort>(record);
    auto const& firmware = publish<ZMV_SASFirmware>(record);
    auto const& primordialPool = publish<ZMV_SASPrimordialPool>(record);
    auto const& primordialPoolNoRaid = publish<ZMV_SASPrimordialPoolNoRaid>(record);
    auto const& storagePool = publish<ZMV_SASStoragePool>(record);
    auto const& endpoint = publish<ZMV_SASSCSIProtocolEndpoint>(record);
    auto const& protocolController = publish<ZMV_SASSCSIProtocolController>(record);

    publish<ZMV_SASComputerSystemArraySystem>(ComputerSystem(), system);
    publish<ZMV_SASStorageSpecificCollectionArraySystem>(system, *_collection);
    publish<ZMV_SASArraySystemArrayController>(system, controller);
    publish<ZMV_SASArraySystemPortController>(system, portController);
    publish<ZMV_SASArraySystemDAPort>(system, port);
    publish<ZMV_SASArraySystemFirmware>(system, firmware);
    publish<ZMV_SASFirmwareArraySystem>(system, firmware);
    publish<ZMV_SASArraySystemPrimordialPool>(system, primordialPool);
    publish<ZMV_SASArraySystemPrimordialPoolNoRaid>(system, primordialPoolNoRaid);
    publish<ZMV_SASArraySystemStoragePool>(system, storagePool);
    publish<ZMV_SASPrimordialPoolStoragePool>(primordialPool, storagePool);
    // The same capabilities class is published three times for an adapter, and the Pool argument
    // tells the instances apart.
    publish<ZMV_SASPrimordialPoolStorageCapabilities>(primordialPool,
                                                      publish<ZMV_SASStorageCapabilities>(record, Pool::primordial));
    publish<ZMV_SASPrimordialPoolNoRaidStorageCapabilities>(
        primordialPoolNoRaid, publish<ZMV_SASStorageCapabilities>(record, Pool::primordialNoRaid));
    publish<ZMV_SASStoragePoolStorageCapabilities>(storagePool,
                                                   publish<ZMV_SASStorageCapabilities>(record, Pool::storage));
    publish<ZMV_SASArraySystemSCSIProtocolController>(system, protocolController);
    publish<ZMV_SASSCSIProtocolEndpointSCSIProtocolController>(endpoint, protocolController);
    publish<ZMV_SASDAPortSCSIProtocolEndpoint>(port, endpoint);
    publish<ZMV_SASPhysicalPackageArraySystem>(package, system);
    publish<ZMV_SASPhysicalPackageArraySystemLocation>(package, publish<ZMV_SASArraySystemLocation>(record));
    publish<ZMV_SASProductPhysicalPackage>(publish<ZMV_SASProduct>(record), package);

    // publishedName must be a copy of the name. If it referred to the record, _updateAdapters()
    // could never notice a new name.
    return {.record = record,
            .publishedName = record.name,
            .arraySystem = system,
            .arrayController = controller,
            .scsiProtocolController = protocolController,
            .primordialPool = primordialPool,
            .primordialPoolNoRaid = primordialPoolNoRaid,
            .storagePool = storagePool};
}

ZMVSASHBAProvider::Volume ZMVSASHBAProvider::_createLogDrvInstances(Hba const& hba, SasLogDrvRecord& record)
{
    auto const& volume = publish<ZMV_SASStorageVolume>(hba.record, record);
    auto const& setting = publish<ZMV_SASStorageSetting>(hba.record, record);
    publish<ZMV_SASStorageVolumeStorageSetting>(volume, setting);
    publish<ZMV_SASArraySystemStorageVolume>(hba.arraySystem, volume);
    publish<ZMV_SASSCSIProtocolControllerStorageVolume>(hba.scsiProtocolController, volume);
    publish<ZMV_SASStoragePoolStorageVolume>(hba.storagePool, volume);
    // The redundancy set isn't set here, because it depends on the current spare drives;
    // _publishRelations() assigns it in each pass.
    return {record, volume};
}

ZMVSASHBAProvider::Enclosure ZMVSASHBAProvider::_createEnclosureInstances(Hba const& hba, SasBoxRecord& record)
{
    auto const& cage = publish<ZMV_SASDriveCage>(hba.record, record);
    auto const& firmware = publish<ZMV_SASEnclosureFirmware>(record);
    auto const& enclosure = publish<ZMV_SASStorageEnclosure>(hba.record, record);
    auto const& processor = publish<ZMV_SASStorageEnclosureProcessor>(hba.record, record);
    auto const& location = publish<ZMV_SASStorageEnclosureLocation>(hba.record, record);
    publish<ZMV_SASArraySystemStorageEnclosureProcessor>(hba.arraySystem, processor);
    publish<ZMV_SASStorageEnclosureDriveCage>(enclosure, cage);
    publish<ZMV_SASStorageEnclosureEnclosureLocation>(enclosure, location);
    publish<ZMV_SASStorageEnclosureProcessorEnclosureFirmware>(firmware, processor);
    publish<ZMV_SASStorageEnclosureStorageEnclosureProcessor>(enclosure, processor);
    // The cage is kept for the associations with drives, and the processor is the element named in
    // alerts about the box.
    return {record, cage, processor};
}

// Removes drives first and adds drives afterwards. If drive 3 is replaced by one with another
// name, its old entry is erased and the new drive is published under the same number in the same
// call.
void ZMVSASHBAProvider::_checkDiskHotplug(Hba& hba)
{
    // Collects the instances of the erased drives, so that they are removed from _instances with a
    // single call.
    Instances removedInstances;
    std::erase_if(hba.drives, [&](auto const& entry) {
        auto const& [number, drive] = entry;
        // A drive stays only if it is still listed and its description is the same as when it was
        // published.
        if (drive.record.listed && describeIdentity(drive.record) == drive.publishedIdentity)
            return false;
        _logger.info("Disk hotplug -- remove a disk: host %u disk %u", hba.record.controllerIndex, number);
        removedInstances.insert(removedInstances.end(), drive.instances.begin(), drive.instances.end());
        return true;
    });
    if (!removedInstances.empty())
        _instances.remove(removedInstances);
    for (auto& record : hba.record.phyDrvList) {
        if (!record.listed || hba.drives.contains(record.phyDrvNumber))
            continue;
        _logger.info("Disk hotplug -- add a new disk: host %u disk %u location %s", hba.record.controllerIndex,
                     record.phyDrvNumber, record.locationText.c_str());
        // The entry is created inside the callback, so the full list of its instances is known
        // only when the callback has returned. It is therefore stored in a second step.
        auto const instances = getInstancesPublishedBy(
            [&] { hba.drives.emplace(record.phyDrvNumber, _createPhyDrvInstances(hba, record)); });
        hba.drives.at(record.phyDrvNumber).instances = instances;
    }
}

ZMVSASHBAProvider::Drive ZMVSASHBAProvider::_createPhyDrvInstances(Hba const& hba, SasPhyDrvRecord& record)
{
    auto const& drive = publish<ZMV_SASDiskDrive>(hba.record, record);
    auto const& extent = publish<ZMV_SASStorageExtent>(hba.record, record);
    auto const& package = publish<ZMV_SASDiskPhysicalPackage>(hba.record, record);
    publish<ZMV_SASArraySystemDiskDrive>(hba.arraySystem, drive);
    publish<ZMV_SASArraySystemStorageExtent>(hba.arraySystem, extent);
    publish<ZMV_SASDiskDriveDiskDriveFirmware>(publish<ZMV_SASDiskDriveFirmware>(record), drive);
    publish<ZMV_SASDiskPhysicalPackageDiskDrive>(package, drive);
    publish<ZMV_SASDiskPhysicalPackageDiskDriveLocation>(package,
                                                         publish<ZMV_SASDiskDriveLocation>(hba.record, record));
    // The carrier instances are published within the same callback as the drive, so they are
    // removed together with it. describeIdentity() includes the carrier, so a change there
    // publishes the drive again.
    if (mayHaveCarrier(record))
        _createCarrierFirmwareInstances(hba, record, drive);
    return {record, describeIdentity(record), drive, extent, package};
}

// Publishes the associations that can change from pass to pass. Volumes are handled before drives,
// because _publishExtentAssociations() uses the redundancy sets assigned in the first loop.
void ZMVSASHBAProvider::_publishRelations(Hba& hba)
{
    for (auto& [number, volume] : hba.volumes) {
        bool const hasSpare = volume.record.listed && !volume.record.spareDrives.empty();
        // Must be assigned for each volume, even to nullptr, because the old pointer refers to a
        // set that _updateDevices() has already removed.
        volume.redundancySet = hasSpare ? &publish<ZMV_SASStorageRedundancySet>(hba.record, volume.record) : nullptr;
    }
    for (auto const& [number, drive] : hba.drives) {
        auto const enclosure = hba.enclosures.find(drive.record.boxNumber);
        // A drive whose box isn't among the known enclosures gets no association with a drive
        // cage.
        if (enclosure != hba.enclosures.end())
            publish<ZMV_SASDriveCageDiskPhysicalPackage>(enclosure->second.driveCage, drive.package);
        _publishExtentAssociations(hba, drive);
    }
}

// Links a drive to its pools, its volume and its redundancy set. With members 1 and 2 and spare 5,
// drives 1 and 2 are linked to the volume and the set, but drive 5 only to the set. Both kinds
// also belong to the storage pool and the primordial pool.
void ZMVSASHBAProvider::_publishExtentAssociations(Hba const& hba, Drive const& drive)
{
    // Unassigned drives belong only to the pool without RAID, and no volume is searched for them.
    if (drive.record.driveUsage == SasDriveUsage::unassigned) {
        publish<ZMV_SASPrimordialPoolNoRaidStorageExtent>(hba.primordialPoolNoRaid, drive.extent);
        return;
    }
    publish<ZMV_SASStoragePoolStorageExtent>(hba.storagePool, drive.extent);
    publish<ZMV_SASPrimordialPoolStorageExtent>(hba.primordialPool, drive.extent);
    bool const isSpare = drive.record.driveUsage == SasDriveUsage::spare;
    // The search ends at the first listed volume that contains the drive, so each drive is linked
    // to at most one volume or set. The usage of the drive decides which of the two lists is
    // searched.
    auto const found = std::ranges::find_if(hba.volumes, [&](auto const& entry) {
        auto const& record = entry.second.record;
        return record.listed && contains(isSpare ? record.spareDrives : record.memberDrives, drive.record.phyDrvNumber);
    });
    if (found == hba.volumes.end())
        return;
    auto const& volume = found->second;
    if (!isSpare)
        publish<ZMV_SASStorageExtentStorageVolume>(drive.extent, volume.storageVolume);
    // Only volumes with spare drives have a set, so the members of other volumes are done at this
    // point.
    if (!volume.redundancySet)
        return;
    if (isSpare)
        publish<ZMV_SASSpareExtentStorageRedundancySet>(drive.extent, *volume.redundancySet);
    else
        publish<ZMV_SASStorageRedundancySetStorageExtent>(*volume.redundancySet, drive.extent);
}

// Publishes two firmware instances for a drive carrier, and links each of them to the drive and to
// the array system.
void ZMVSASHBAProvider::_createCarrierFirmwareInstances(Hba const& hba, SasPhyDrvRecord const& record,
                                                        ZMV_SASDiskDrive const& diskDrive)
{
    auto const& application = publish<ZMV_SASTallowDriveCarrierAppFirmware>(record);
    auto const& bootLoader = publish<ZMV_SASTallowDriveCarrierBootldrFirmware>(record);
    publish<ZMV_SASTallowDrvCarrierAppElementFirmwareIdentity>(diskDrive, application);
    publish<ZMV_SASTallowDrvCarrierAppInstalledFirmwareIdentity>(hba.arraySystem, application);
    publish<ZMV_SASTallowDrvCarrierBootldrElementFirmwareIdentity>(diskDrive, bootLoader);
    publish<ZMV_SASTallowDrvCarrierBootldrInstalledFirmwareIdentity>(hba.arraySystem, bootLoader);
}

// Compares a status with the previous one, stores it, and raises an alert if needed. A first
// status of 2 is only stored, while a first status of 3 raises an alert. After that, each change
// counts, so 3 to 2 is reported too, but 3 to 3 isn't.
template <class Status>
void ZMVSASHBAProvider::_raiseAlertOnChange(Status status, Status& previous, std::string const& logName,
                                            CmpiManagedInstance const& element, AlertedDevice const& device,
                                            Pass& pass) const
{
    // In all status enumerations, 1 means unknown, and 2 means OK. When a device is checked for the first time, these
    // two statuses raise no alert.
    constexpr int notCheckedYet = 0, ok = 2;
    auto const newStatus = static_cast<int>(status);
    // The new status is stored before the decision, so it is remembered even if no alert follows.
    // Otherwise a first status of 2 would leave the previous value at 0, and a later change to 1
    // would go unnoticed.
    auto const oldStatus = static_cast<int>(std::exchange(previous, status));
    if (oldStatus == notCheckedYet ? newStatus <= ok : newStatus == oldStatus)
        return;
    _logger.info("%s: old status %d, new status %d", logName.c_str(), oldStatus, newStatus);
    // Some statuses may have no event. Their change is logged, but raises no alert.
    if (auto const event = getAlertEvent(status))
        pass.raise(
            {.alertClass = sasIndication, .event = *event, .element = element.getPath().str(), .device = device});
}

// The function is const because the entries themselves don't change; the previous statuses are
// updated in the records they refer to.
void ZMVSASHBAProvider::_checkSasIndications(Pass& pass) const
{
    for (auto const& [index, hba] : _hbas) {
        _checkHbaIndications(hba, pass);
        for (auto const& [number, volume] : hba.volumes)
            _checkLogDrvIndications(hba, volume, pass);
        for (auto const& [number, drive] : hba.drives)
            _checkPhyDrvIndications(hba, drive, pass);
        for (auto const& [number, enclosure] : hba.enclosures)
            _checkBoxIndications(hba, enclosure, pass);
    }
}

void ZMVSASHBAProvider::_checkHbaIndications(Hba const& hba, Pass& pass) const
{
    auto& record = hba.record;
    // The status "other" is skipped without being stored. The next usable status is therefore
    // compared with the last one before it: OK, other, OK raises no alert, but OK, other, failed
    // is reported as a change from OK to failed.
    if (record.controllerStatus == SasCondition::other)
        return;
    // If the slot isn't known, the location is left empty, so that the placeholder number doesn't
    // appear in the alert.
    bool const slotIsKnown = record.slotNumber != SasHbaRecord::slotUnknown;
    _raiseAlertOnChange(record.controllerStatus, record.prevControllerStatus, hba.getLogName(), hba.arrayController,
                        {.logicalLocation = slotIsKnown ? "Slot " + std::to_string(record.slotNumber) : "",
                         .firmwareVersion = record.firmwareVersion,
                         .manufacturer = "JQ",
                         .serialNumber = record.serialNumber,
                         .model = getHbaModelName(record)},
                        pass);
}

void ZMVSASHBAProvider::_checkLogDrvIndications(Hba const& hba, Volume const& volume, Pass& pass) const
{
    auto& record = volume.record;
    if (record.logDrvStatus == SasLogDrvStatus::other)
        return;
    // The device description is empty for a logical volume, so the alert identifies it only by the
    // path of its element.
    _raiseAlertOnChange(record.logDrvStatus, record.prevLogDrvStatus,
                        hba.getLogName() + " Log Drv " + std::to_string(record.logDrvNumber), volume.storageVolume, {},
                        pass);
}

void ZMVSASHBAProvider::_checkPhyDrvIndications(Hba const& hba, Drive const& drive, Pass& pass) const
{
    auto& record = drive.record;
    if (record.driveStatus == SasDriveStatus::other)
        return;
    // _checkDiskHotplug() has already erased the drives that are no longer listed, so alerts
    // concern only drives that are still published.
    _raiseAlertOnChange(record.driveStatus, record.prevDriveStatus,
                        hba.getLogName() + " Phy Drv " + std::to_string(record.phyDrvNumber), drive.diskDrive,
                        {.logicalLocation = record.locationText,
                         .firmwareVersion = record.firmwareRevision,
                         .manufacturer = record.vendorId,
                         .serialNumber = record.serialNumber,
                         .model = record.productId},
                        pass);
}

void ZMVSASHBAProvider::_checkBoxIndications(Hba const& hba, Enclosure const& enclosure, Pass& pass) const
{
    auto& record = enclosure.record;
    // The overall condition only decides whether the box is checked at all. The alerts come from
    // the three separate statuses below.
    if (record.boxCondition == SasCondition::other)
        return;
    // The parameters are generic, so that each status can have its own enumeration type. Every
    // call uses its own previous value, so one pass can raise up to three alerts for a box.
    auto const raiseAlertOnChange = [&](auto status, auto& previous) {
        _raiseAlertOnChange(
            status, previous, hba.getLogName() + " box " + std::to_string(record.boxNumber), enclosure.processor,
            {.logicalLocation = record.locationText, .serialNumber = record.serialNumber, .model = record.productId},
            pass);
    };
    raiseAlertOnChange(record.powerStatus, record.prevPowerStatus);
    raiseAlertOnChange(record.fanStatus, record.prevFanStatus);
    raiseAlertOnChange(record.tempSensorStatus, record.prevTempSensorStatus);
}

} // namespace ZMV
