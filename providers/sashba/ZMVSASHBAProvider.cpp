#include "ZMVSASHBAProvider.h"

#include "associations.h"
#include "sasAlerts.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace ZMV {

namespace {

bool hasCarrier(SasPhyDrvRecord const& drive)
{
    return drive.carrierAuthStatus != SasCarrierStatus::none;
}

bool contains(std::vector<uint32_t> const& numbers, uint32_t number)
{
    return std::ranges::find(numbers, number) != numbers.end();
}

// A drive with another one is another drive, has moved, or has told of its carrier.
std::string identityOf(SasPhyDrvRecord const& drive)
{
    return drive.serialNumber + " at " + drive.locationText + (hasCarrier(drive) ? " in its carrier" : "");
}

} // namespace

ZMVSASHBAProvider::ZMVSASHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : AlertingProvider(broker, logger)
{
}

// What can't be read yet is published by a later pass.
bool ZMVSASHBAProvider::_cmpiManagedInstanceFactory()
{
    _followAdapters();
    auto const& hbas = _sasListControl.hbaList;
    auto const controllers = _sasListControl.controllers.last();
    if (!controllers)
        _logger.error("the SAS adapters can't be counted");
    else if (hbas.size() < *controllers)
        _logger.error("%zu of %u SAS adapters can't be opened", *controllers - hbas.size(), *controllers);
    return true;
}

uint32_t ZMVSASHBAProvider::_backgroundWorker(Pass& pass)
{
    _followAdapters();
    if (pass.indicationsEnabled)
        _checkSasIndications(pass);
    if (_collection)
        pass.collection = _collection->getInstance();
    return 0;
}

void ZMVSASHBAProvider::_followAdapters()
{
    CreateSasLists(_sasListControl);
    UpdateSasData(_sasListControl);
    auto const& controllers = _sasListControl.controllers;
    if (!_collection && (controllers.isSilent() || controllers.last().value_or(0) != 0)) {
        _collection = &publish<ZMV_SASStorageSpecificCollection>(_sasListControl);
        publish<ZMV_SASStorageGroupHostedCollection>(ComputerSystem(), *_collection);
    }
    for (auto& record : _sasListControl.hbaList) {
        for (auto const& question : record.newFailures)
            _logger.error("SAS adapter %u: %s can't be read", record.controllerIndex, question.c_str());
        auto const known = _hbas.find(record.controllerIndex);
        if (known != _hbas.end() && !known->second.complete && record.answers > known->second.answers)
            _removeHba(known->second);
        if (!_hbas.contains(record.controllerIndex))
            _hbas.emplace(record.controllerIndex, _createHba(record));
        _checkDiskHotplug(_hbas.at(record.controllerIndex));
    }
}

// One that could not be read as a whole makes way for what it turns out to be.
void ZMVSASHBAProvider::_removeHba(Hba const& hba)
{
    for (auto const& [number, disk] : hba.physicalDisks)
        _instances.remove(disk.instances);
    _instances.remove(hba.instances);
    _hbas.erase(hba.record.controllerIndex);
}

ZMVSASHBAProvider::Hba ZMVSASHBAProvider::_createHba(SasHbaRecord& record)
{
    std::optional<Hba> hba;
    auto const instances = publishedBy([&] {
        hba.emplace(_createHbaInstances(record));
        for (auto& volume : record.logDrvList)
            if (volume.listed)
                hba->logicalDrives.push_back(_createLogDrvInstances(*hba, volume));
        for (auto& box : record.boxList) // with one that has been pulled meanwhile
            hba->storageBoxes.push_back(_createEnclosureInstances(*hba, box));
    });
    hba->instances = instances;
    return *hba;
}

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

    return {.record = record,
            .complete = record.complete,
            .answers = record.answers,
            .arraySystem = system,
            .arrayController = controller,
            .scsiProtocolController = protocolController,
            .primordialPool = primordialPool,
            .primordialPoolNoRaid = primordialPoolNoRaid,
            .storagePool = storagePool};
}

ZMVSASHBAProvider::LogicalDrive ZMVSASHBAProvider::_createLogDrvInstances(Hba const& hba, SasLogDrvRecord& record)
{
    auto const& volume = publish<ZMV_SASStorageVolume>(hba.record, record);
    auto const& setting = publish<ZMV_SASStorageSetting>(hba.record, record);
    auto const* const redundancySet =
        record.spareDrives.empty() ? nullptr : &publish<ZMV_SASStorageRedundancySet>(hba.record, record);
    publish<ZMV_SASStorageVolumeStorageSetting>(volume, setting);
    publish<ZMV_SASArraySystemStorageVolume>(hba.arraySystem, volume);
    publish<ZMV_SASSCSIProtocolControllerStorageVolume>(hba.scsiProtocolController, volume);
    publish<ZMV_SASStoragePoolStorageVolume>(hba.storagePool, volume);
    return {record, volume, redundancySet};
}

ZMVSASHBAProvider::StorageBox ZMVSASHBAProvider::_createEnclosureInstances(Hba const& hba, SasBoxRecord& record)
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
    return {record, cage, processor};
}

void ZMVSASHBAProvider::_checkDiskHotplug(Hba& hba)
{
    auto& disks = hba.physicalDisks;
    Instances gone;
    std::erase_if(disks, [&](auto const& each) {
        auto const& [number, disk] = each;
        if (disk.record.listed && identityOf(disk.record) == disk.identity)
            return false;
        _logger.info("Disk hotplug -- remove a disk: host %u disk %u", hba.record.controllerIndex, number);
        gone.insert(gone.end(), disk.instances.begin(), disk.instances.end());
        return true;
    });
    if (!gone.empty())
        _instances.remove(gone);
    for (auto& record : hba.record.phyDrvList) {
        if (!record.listed || disks.contains(record.phyDrvNumber))
            continue;
        _logger.info("Disk hotplug -- add a new disk: host %u disk %u location %s", hba.record.controllerIndex,
                     record.phyDrvNumber, record.locationText.c_str());
        ZMV_SASDiskDrive const* drive = nullptr;
        auto const instances = publishedBy([&] { drive = &_createPhyDrvInstances(hba, record); });
        disks.emplace(record.phyDrvNumber, PhysicalDisk{record, identityOf(record), *drive, instances});
    }
}

ZMV_SASDiskDrive const& ZMVSASHBAProvider::_createPhyDrvInstances(Hba const& hba, SasPhyDrvRecord const& record)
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
    auto const box = std::ranges::find(hba.storageBoxes, record.boxNumber,
                                       [](StorageBox const& each) { return each.record.boxNumber; });
    if (box != hba.storageBoxes.end())
        publish<ZMV_SASDriveCageDiskPhysicalPackage>(box->driveCage, package);
    _allotExtent(hba, record, extent);
    if (hasCarrier(record))
        _createCarrierInstances(hba, record, drive);
    return drive;
}

// Joins a drive's extent to the pools, and to the first volume that counts on it.
void ZMVSASHBAProvider::_allotExtent(Hba const& hba, SasPhyDrvRecord const& record, ZMV_SASStorageExtent const& extent)
{
    if (record.driveUsage == SasDriveUsage::unassigned) {
        publish<ZMV_SASPrimordialPoolNoRaidStorageExtent>(hba.primordialPoolNoRaid, extent);
        return;
    }
    publish<ZMV_SASStoragePoolStorageExtent>(hba.storagePool, extent);
    publish<ZMV_SASPrimordialPoolStorageExtent>(hba.primordialPool, extent);
    bool const isSpare = record.driveUsage == SasDriveUsage::spare;
    auto const volume = std::ranges::find_if(hba.logicalDrives, [&](LogicalDrive const& each) {
        return contains(isSpare ? each.record.spareDrives : each.record.memberDrives, record.phyDrvNumber);
    });
    if (volume == hba.logicalDrives.end())
        return;
    if (!isSpare)
        publish<ZMV_SASStorageExtentStorageVolume>(extent, volume->volume);
    if (!volume->redundancySet)
        return;
    if (isSpare)
        publish<ZMV_SASSpareExtentStorageRedundancySet>(extent, *volume->redundancySet);
    else
        publish<ZMV_SASStorageRedundancySetStorageExtent>(*volume->redundancySet, extent);
}

void ZMVSASHBAProvider::_createCarrierInstances(Hba const& hba, SasPhyDrvRecord const& record,
                                                ZMV_SASDiskDrive const& diskDrive)
{
    auto const& application = publish<ZMV_SASTallowDriveCarrierAppFirmware>(record);
    auto const& bootLoader = publish<ZMV_SASTallowDriveCarrierBootldrFirmware>(record);
    publish<ZMV_SASTallowDrvCarrierAppElementFirmwareIdentity>(diskDrive, application);
    publish<ZMV_SASTallowDrvCarrierAppInstalledFirmwareIdentity>(hba.arraySystem, application);
    publish<ZMV_SASTallowDrvCarrierBootldrElementFirmwareIdentity>(diskDrive, bootLoader);
    publish<ZMV_SASTallowDrvCarrierBootldrInstalledFirmwareIdentity>(hba.arraySystem, bootLoader);
}

// Of a thing that is new only what is worse than OK counts.
template <class Status>
void ZMVSASHBAProvider::_follow(Status status, Status& previous, std::string const& name,
                                CmpiManagedInstance const& element, AlertedDevice const& device, Pass& pass) const
{
    if constexpr (requires { Status::other; })
        if (status == Status::other) // one that isn't told is no news
            return;
    constexpr int none = 0, ok = 2;
    auto const now = static_cast<int>(status);
    auto const before = static_cast<int>(std::exchange(previous, status));
    if (before == none ? now <= ok : now == before)
        return;
    _logger.info("%s: old status %d, new status %d", name.c_str(), before, now);
    if (auto const event = eventOf(status))
        pass.raise({.of = sasIndication, .event = *event, .element = element.getPath().str(), .device = device});
}

void ZMVSASHBAProvider::_checkSasIndications(Pass& pass) const
{
    for (auto const& [number, hba] : _hbas) {
        _checkHbaIndications(hba, pass);
        for (auto const& volume : hba.logicalDrives)
            _follow(volume.record.logDrvStatus, volume.record.prevLogDrvStatus,
                    hba.name() + " Log Drv " + std::to_string(volume.record.logDrvNumber), volume.volume, {}, pass);
        for (auto const& [diskNumber, disk] : hba.physicalDisks)
            _checkPhyDrvIndications(hba, disk, pass);
        for (auto const& box : hba.storageBoxes)
            _checkBoxIndications(hba, box, pass);
    }
}

void ZMVSASHBAProvider::_checkHbaIndications(Hba const& hba, Pass& pass) const
{
    auto& record = hba.record;
    bool const slotIsKnown = record.slotNumber != SasHbaRecord::slotUnknown;
    _follow(record.controllerStatus, record.prevControllerStatus, hba.name(), hba.arrayController,
            {.logicalLocation = slotIsKnown ? "Slot " + std::to_string(record.slotNumber) : "",
             .firmwareVersion = record.firmwareVersion,
             .manufacturer = "JQ",
             .serialNumber = record.serialNumber,
             .model = getHbaModelName(record)},
            pass);
}

void ZMVSASHBAProvider::_checkPhyDrvIndications(Hba const& hba, PhysicalDisk const& disk, Pass& pass) const
{
    auto& record = disk.record;
    _follow(record.driveStatus, record.prevDriveStatus, hba.name() + " Phy Drv " + std::to_string(record.phyDrvNumber),
            disk.diskDrive,
            {.logicalLocation = record.locationText,
             .firmwareVersion = record.firmwareRevision,
             .manufacturer = record.vendorId,
             .serialNumber = record.serialNumber,
             .model = record.productId},
            pass);
}

void ZMVSASHBAProvider::_checkBoxIndications(Hba const& hba, StorageBox const& box, Pass& pass) const
{
    auto& record = box.record;
    if (record.boxCondition == SasCondition::other)
        return; // it doesn't tell its status
    auto const follow = [&](auto status, auto& previous) {
        _follow(
            status, previous, hba.name() + " box " + std::to_string(record.boxNumber), box.processor,
            {.logicalLocation = record.locationText, .serialNumber = record.serialNumber, .model = record.productId},
            pass);
    };
    follow(record.powerStatus, record.prevPowerStatus);
    follow(record.fanStatus, record.prevFanStatus);
    follow(record.tempSensorStatus, record.prevTempSensorStatus);
}

} // namespace ZMV
