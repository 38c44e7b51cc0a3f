#include "changes.h"

#include "Properties.h"
#include "ZMV_VZArrayController.h"
#include "ZMV_VZDiskDrive.h"
#include "ZMV_VZStorageEnclosureProcessor.h"
#include "ZMV_VZStorageVolume.h"
#include "rilexAlerts.h"

#include <optional>
#include <set>
#include <utility>

namespace ZMV {

namespace {

using Data = RilexControllerData;
using DriveStatus = RilexPhysicalDiskStatusEnum;
using VolumeStatus = RilexLogicalDiskStatusEnum;

// A property of a controller or device whose changes are logged.
template <class Record>
struct LoggedProperty {
    char const* name;
    std::string (*format)(Record const&);
};

// Returns, for example, "OK (1)".
template <class Code>
std::string formatCode(std::string (*toText)(Code), Code code)
{
    return toText(code) + " (" + std::to_string(static_cast<uint32_t>(code)) + ")";
}

template <class Code>
std::string formatCode(std::string (*toText)(Code), Data const& data, int (Data::*getter)(Code&) const)
{
    return formatCode(toText, getValue(data, getter).value_or(Code()));
}

template <class Value>
std::string formatNumber(Data const& data, int (Data::*getter)(Value&) const)
{
    return std::to_string(getValue(data, getter).value_or(Value()));
}

constexpr LoggedProperty<Data> controllerProperties[] = {
    {"Op Status",
     [](auto& data) { return formatCode(Data::operationalStatusToStr, data, &Data::getControllerOperationalStatus); }},
    {"FW", [](auto& data) { return getValue(data, &Data::getFWVersion).value_or(""); }},
    {"Battery Status", [](auto& data) { return formatCode(Data::batteryStatusToStr, data, &Data::getBatteryStatus); }},
    {"Cache Board Present",
     [](auto& data) { return formatCode(Data::cacheBoardPresentToStr, data, &Data::getCacheBoardPresent); }},
    {"Cache Has Battery",
     [](auto& data) { return formatCode(Data::cacheHasBatteryToStr, data, &Data::getCacheHasBattery); }},
    {"Cache Status", [](auto& data) { return formatCode(Data::cacheStatusToStr, data, &Data::getCacheStatus); }},
    {"Parity Cache Read Errors", [](auto& data) { return formatNumber(data, &Data::getCacheParityReadErrors); }},
    {"Parity Cache Write Errors", [](auto& data) { return formatNumber(data, &Data::getCacheParityWriteErrors); }},
    {"Rebuild Priority",
     [](auto& data) { return formatCode(Data::rebuildPriorityToStr, data, &Data::getRebuildPriority); }},
    {"Expand Priority",
     [](auto& data) { return formatCode(Data::expandPriorityToStr, data, &Data::getExpandPriority); }},
    {"Number of SAS Ports", [](auto& data) { return formatNumber(data, &Data::getNumberOfSASPorts); }},
    {"Number of SCSI Buses", [](auto& data) { return formatNumber(data, &Data::getNumberOfSCSIBuses); }},
    {"Cache State", [](auto& data) { return formatCode(Data::cacheStateToStr, data, &Data::getCacheState); }},
};

constexpr LoggedProperty<RilexEnclosure> enclosureProperties[] = {
    {"Box", [](auto& enclosure) { return std::to_string(enclosure.getBoxNumber()); }},
    {"Path", [](auto& enclosure) { return pathsToUserStr(enclosure.getPaths(), -1); }},
    {"Fan Status",
     [](auto& enclosure) { return formatCode(RilexEnclosure::FanStatusToStr, enclosure.getFanStatus()); }},
    {"Power Supply Status",
     [](auto& enclosure) {
         return formatCode(RilexEnclosure::PowerSupplyStatusToStr, enclosure.getPowerSupplyStatus());
     }},
    {"Temp Sensor Status",
     [](auto& enclosure) {
         return formatCode(RilexEnclosure::TempSensorStatusToStr, enclosure.getTempSensorStatus());
     }},
};

constexpr LoggedProperty<RilexPhysicalDisk> driveProperties[] = {
    {"Box", [](auto& drive) { return std::to_string(drive.getBox()); }},
    {"Bay", [](auto& drive) { return std::to_string(drive.getBay()); }},
    {"Path", [](auto& drive) { return pathsToUserStr(drive.getPaths(), -1); }},
    {"Status", [](auto& drive) { return formatCode(RilexPhysicalDisk::diskStatusToStr, drive.getStatus()); }},
    {"SSD Status",
     [](auto& drive) { return formatCode(RilexPhysicalDisk::SSDWearStatusToStr, drive.getSSDWearStatus()); }},
    {"Config", [](auto& drive) { return formatCode(RilexPhysicalDisk::diskConfigToStr, drive.getConfiguration()); }},
    {"Has MNP", [](auto& drive) { return std::to_string(drive.hasMNPData()); }},
    {"Active Spare", [](auto& drive) { return std::to_string(drive.getIsActiveSpare()); }},
};

constexpr LoggedProperty<RilexLogicalDisk> volumeProperties[] = {
    {"Total Blocks", [](auto& volume) { return std::to_string(volume.getTotalBlocks()); }},
    {"Drive Label", [](auto& volume) { return volume.getDriveLabel(); }},
    {"Tolerance", [](auto& volume) { return formatCode(RilexLogicalDisk::toleranceToStr, volume.getTolerance()); }},
    {"Status", [](auto& volume) { return formatCode(RilexLogicalDisk::statusToStr, volume.getStatus()); }},
};

// Returns the serial number of a device, or RilexIdentity::place, such as "1:2", if the device has no serial number.
std::string getSerialNumberOrPlace(auto const& record)
{
    auto const& serialNumber = record.getSerialNumber();
    return serialNumber.empty() ? record.getIdentity().place : serialNumber;
}

// Logs all properties that have changed, preceded by the title if there is one. Logs nothing if no property has
// changed.
template <class Record, size_t count>
void logDifferences(Logger const& logger, std::string const& subject, LoggedProperty<Record> const (&properties)[count],
                    Record const& previousRecord, Record const& newRecord, std::string title = "")
{
    for (auto const& property : properties) {
        auto const previousText = property.format(previousRecord), newText = property.format(newRecord);
        if (previousText == newText)
            continue;
        if (!title.empty())
            logger.info("%s", std::exchange(title, "").c_str());
        logger.info("%s %s Change Old: %s, New: %s", subject.c_str(), property.name, previousText.c_str(),
                    newText.c_str());
    }
}

// Returns the record of the same device in a previous list, or null if the list doesn't contain the device.
template <class Record>
Record const* findPreviousRecord(std::vector<Record> const& previousRecords, Record const& record)
{
    return findRecord(previousRecords, record.getIdentity());
}

// Returns the record of the same drive in a previous list, or null if the list doesn't contain the drive. If several
// drives report the same serial number, the record with the same identity may describe a different drive. Therefore,
// the function first searches for a record with the same place and the same reported serial number.
RilexPhysicalDisk const* findPreviousRecord(std::vector<RilexPhysicalDisk> const& previousRecords,
                                            RilexPhysicalDisk const& record)
{
    auto const* const sameIdentity = findRecord(previousRecords, record.getIdentity());
    if (sameIdentity && record.isSameDriveInSamePlace(*sameIdentity))
        return sameIdentity;
    auto const samePlace = std::ranges::find_if(
        previousRecords, [&](auto const& previous) { return record.isSameDriveInSamePlace(previous); });
    return samePlace == previousRecords.end() ? sameIdentity : &*samePlace;
}

// Returns true if `drive`, which seems to be new, may be the same drive as `previous`, which is no longer listed. A
// failing drive may stop reporting its serial number, and then looks like a new drive in the same bay.
bool shouldBeComparedWith(RilexPhysicalDisk const& drive, RilexPhysicalDisk const& previous)
{
    return (drive.getSerialNumber().empty() || previous.getSerialNumber().empty()) && drive.isInSameBayAs(previous);
}

// Returns true if `enclosure`, which is new, has replaced `previous`, which is no longer listed. The status of both is
// then compared. If the fans of the old enclosure had failed, an alert therefore reports that the fans are OK again.
bool shouldBeComparedWith(RilexEnclosure const& enclosure, RilexEnclosure const& previous)
{
    return enclosure.getEnclosureBoxNumber() == previous.getEnclosureBoxNumber();
}

// New volumes are never compared with removed volumes.
bool shouldBeComparedWith(RilexLogicalDisk const&, RilexLogicalDisk const&)
{
    return false;
}

// Compares two lists of devices, and logs which devices have been removed or added. Calls `compareDevice` with the
// previous and the new record of each device that is in both lists, and of each new device that should be compared with
// a removed device. Returns the records of the remaining new devices.
//
// Returns an empty list if the previous list has never been read, because raiseAlertsForInitialProblems() has already
// checked the devices.
template <class Record, class Compare>
std::vector<Record> compareAndFindNewDevices(Logger const& logger, std::string const& controllerName, char const* kind,
                                             PolledValue<std::vector<Record>> const& previousReading,
                                             PolledValue<std::vector<Record>> const& newReading,
                                             Compare const& compareDevice)
{
    auto const& previousRecords = getLastKnownRecords(previousReading);
    auto const& newRecords = getLastKnownRecords(newReading);
    // These messages have no space before the colon, with one exception: "Removed Enclosure : ENC1".
    auto const logDevice = [&](char const* change, char const* colon, Record const& record) {
        logger.info("%s %s %s%s %s", controllerName.c_str(), change, kind, colon,
                    getSerialNumberOrPlace(record).c_str());
    };
    std::set<Record const*> remainingRecords; // the previous records of devices that are still listed
    for (auto const& record : newRecords)
        remainingRecords.insert(findPreviousRecord(previousRecords, record));
    for (auto const& record : previousRecords) {
        if (!remainingRecords.contains(&record))
            logDevice("Removed", std::is_same_v<Record, RilexEnclosure> ? " :" : ":", record);
    }
    std::vector<Record> newDevices;
    for (auto const& record : newRecords) {
        if (auto const* const previousRecord = findPreviousRecord(previousRecords, record)) {
            compareDevice(*previousRecord, record);
            continue;
        }
        logDevice("Added", ":", record);
        auto const removedDevice = std::ranges::find_if(previousRecords, [&](auto const& previous) {
            return shouldBeComparedWith(record, previous) && !remainingRecords.contains(&previous);
        });
        if (removedDevice != previousRecords.end())
            compareDevice(*removedDevice, record);
        else
            newDevices.push_back(record);
    }
    return previousReading.lastKnown() ? newDevices : std::vector<Record>();
}

// Returns the last record of a device that was missing from the previous list, but is listed again now. `olderReading`
// contains the list before the previous one. If that list doesn't contain the device either, returns `newRecord` with
// an unknown status.
template <class Record>
Record getRecordBeforeAbsence(PolledValue<std::vector<Record>> const& olderReading, Record const& newRecord)
{
    auto const* const olderRecord = findPreviousRecord(getLastKnownRecords(olderReading), newRecord);
    return olderRecord ? *olderRecord : newRecord.copyWithUnknownStatus();
}

std::optional<RilexControllerEvent> getAlertEvent(controllerOperationalStatusEnum status)
{
    switch (status) {
    case controllerOperationalStatusEnum::ok: return controllerOk;
    case controllerOperationalStatusEnum::error: return controllerFailed;
    default: return std::nullopt;
    }
}

std::optional<RilexEvent> getAlertEvent(batteryStatusEnum status)
{
    switch (status) {
    case batteryStatusEnum::ok: return batteryOk;
    case batteryStatusEnum::failed: return batteryFailed;
    case batteryStatusEnum::notFullyCharged: return batteryNotCharged;
    default: return std::nullopt;
    }
}

std::optional<RilexEvent> getAlertEvent(cacheStatusEnum status)
{
    switch (status) {
    case cacheStatusEnum::ok: return cacheOk;
    case cacheStatusEnum::temporarilyDisabled: return cacheTemporarilyDisabled;
    case cacheStatusEnum::permanentlyDisabled: return cachePermanentlyDisabled;
    default: return std::nullopt;
    }
}

std::optional<RilexEnclosureEvent> getAlertEvent(EnclosureFanStatusTypeEnum status)
{
    switch (status) {
    case EnclosureFanStatusTypeEnum::ok: return fansOk;
    case EnclosureFanStatusTypeEnum::degraded: return fansDegraded;
    case EnclosureFanStatusTypeEnum::failed: return fansFailed;
    default: return std::nullopt;
    }
}

std::optional<RilexEnclosureEvent> getAlertEvent(EnclosurePowerSupplyStatusTypeEnum status)
{
    switch (status) {
    case EnclosurePowerSupplyStatusTypeEnum::nonRedundant: return powerNotRedundant;
    case EnclosurePowerSupplyStatusTypeEnum::redundant: return powerRedundant;
    case EnclosurePowerSupplyStatusTypeEnum::redundantDegraded: return powerRedundancyDegraded;
    default: return std::nullopt;
    }
}

std::optional<RilexEnclosureEvent> getAlertEvent(EnclosureTempSensorStatusTypeEnum status)
{
    switch (status) {
    case EnclosureTempSensorStatusTypeEnum::ok: return temperatureOk;
    case EnclosureTempSensorStatusTypeEnum::warning: return temperatureWarning;
    case EnclosureTempSensorStatusTypeEnum::critical: return temperatureCritical;
    default: return std::nullopt;
    }
}

std::optional<RilexVolumeEvent> getAlertEvent(VolumeStatus status)
{
    switch (status) {
    case VolumeStatus::ok: return volumeOk;
    case VolumeStatus::failed:
    case VolumeStatus::failedOnAllPaths: return volumeFailed;
    default: return status >= VolumeStatus::badDriveConnection ? std::optional(volumeDegraded) : std::nullopt;
    }
}

// Returns 0 (unknown), 2 (OK), 3 (degraded) or 6 (error). For some problems, returns a VolumeStatus as a second value,
// which describes the problem more exactly.
std::vector<uint16_t> toOperationalStatuses(VolumeStatus status)
{
    switch (status) {
    case VolumeStatus::ok: return {2};
    case VolumeStatus::failed: return {6};
    case VolumeStatus::failedOnAllPaths: return {6, static_cast<uint16_t>(VolumeStatus::pathInError)};
    default: break;
    }
    return status >= VolumeStatus::badDriveConnection ? std::vector<uint16_t>{3, static_cast<uint16_t>(status)}
                                                      : std::vector<uint16_t>{0};
}

std::optional<RilexDriveEvent> getAlertEvent(DriveStatus previousStatus, DriveStatus newStatus)
{
    // No alert is necessary if one path fails or is repaired, because the drive keeps working through another path.
    if ((previousStatus == DriveStatus::ok && newStatus == DriveStatus::onePathFailed) ||
        (previousStatus == DriveStatus::onePathFailed && newStatus == DriveStatus::ok))
        return std::nullopt;
    switch (newStatus) {
    case DriveStatus::ok: return driveOk;
    case DriveStatus::predictiveFailure: return drivePredictedToFail;
    case DriveStatus::failed:
    case DriveStatus::failedOnAllPaths: return driveFailed;
    case DriveStatus::rebuilding: return driveRebuilding;
    default: return newStatus >= DriveStatus::eraseQueued ? std::optional(driveDegraded) : std::nullopt;
    }
}

// Returns the event for a drive that is listed for the first time, or std::nullopt if there is no event. The statuses
// `wornOut` and `notAuthenticated` have their own events here, and undefined statuses with higher numbers have none.
// For all of these statuses, getAlertEvent() returns driveDegraded.
std::optional<RilexDriveEvent> getInitialAlertEvent(DriveStatus status)
{
    if (status == DriveStatus::wornOut)
        return driveWornOut;
    if (status == DriveStatus::notAuthenticated)
        return driveNotAuthenticated;
    return status > DriveStatus::notAuthenticated ? std::nullopt : getAlertEvent(DriveStatus::ok, status);
}

// Returns the event for a drive that has been plugged in while the server is running. Returns std::nullopt unless the
// drive should be replaced, because statuses such as `rebuilding` are normal for a new drive.
std::optional<RilexDriveEvent> getHotPlugAlertEvent(DriveStatus status)
{
    auto const event = getInitialAlertEvent(status);
    bool const shouldBeReplaced = event == driveFailed || event == drivePredictedToFail || event == driveWornOut ||
                                  event == driveNotAuthenticated;
    return shouldBeReplaced ? event : std::nullopt;
}

std::optional<RilexDriveEvent> getAlertEvent(RilexPhysicalDiskSSDWearStatusEnum status)
{
    static constexpr RilexDriveEvent events[] = {
        wearUnknown, wearOk, wearFiftySixDaysLeft, wearFivePercentLeft, wearTwoPercentLeft, driveWornOut};
    auto const number = static_cast<uint32_t>(status);
    return number < std::size(events) ? std::optional(events[number]) : std::nullopt;
}

// Returns the path of a CIM instance that has been published for a device, or an empty string if the device isn't
// published. `element` selects the instance, for example &PublishedDrive::diskDrive.
template <class Device, class Element>
std::string findInstancePath(std::map<RilexIdentity, Device> const& devices, Element* Device::*element,
                             auto const& record)
{
    auto const device = devices.find(record.getIdentity());
    return device == devices.end() ? "" : (device->second.*element)->getPath().str();
}

// Two states of a controller, with everything that is necessary to log their differences and to raise alerts.
struct StateChange {
    Pass& pass;
    PublishedController const& publishedController;
    RilexState const& previousState;
    RilexState const& newState;
    Logger const& logger;
    AlertedController const controller;
    std::string const controllerName; // in the log, for example "VZ P123ABC"
};

void raiseAlertsForControllerChanges(StateChange const& change)
{
    auto const& data = *change.newState.data.lastKnown();
    auto const& previousData = *change.previousState.data.lastKnown();
    auto const path = change.publishedController.arrayController->getPath().str();
    logDifferences(change.logger, change.controllerName + " Data", controllerProperties, previousData, data);

    auto const getAlertEventIfChanged = [&](auto getter) {
        auto const value = getValue(data, getter);
        return value && value != getValue(previousData, getter) ? getAlertEvent(*value) : std::nullopt;
    };
    if (auto const event = getAlertEventIfChanged(&Data::getControllerOperationalStatus))
        change.pass.raise(makeControllerAlert(*event, change.controller, {"ControllerStateChange", path}));
    // Changes of the battery and the cache are reported even while alerts are disabled. Pass::raise() would discard
    // these alerts, so add them to the list directly.
    if (auto const event = getAlertEventIfChanged(&Data::getBatteryStatus))
        change.pass.alerts.push_back(makeCacheAlert(*event, change.controller, {"ControllerBatteryStateChange", path}));
    if (auto const event = getAlertEventIfChanged(&Data::getCacheStatus))
        change.pass.alerts.push_back(makeCacheAlert(*event, change.controller, {"ControllerCacheStateChange", path}));
}

void raiseAlertsForEnclosureChanges(StateChange const& change)
{
    auto const& publishedEnclosures = change.publishedController.enclosures;
    auto const raiseAlertIfChanged = [&](RilexEnclosure const& enclosure, auto previousStatus, auto status) {
        if (auto const event = getAlertEvent(status); event && status != previousStatus)
            change.pass.raise(
                makeEnclosureAlert(*event, change.controller, enclosure,
                                   findInstancePath(publishedEnclosures, &PublishedEnclosure::processor, enclosure)));
    };
    auto const reportEnclosureChanges = [&](RilexEnclosure const& previous, RilexEnclosure const& enclosure) {
        logDifferences(change.logger, "VZ Enclosure", enclosureProperties, previous, enclosure,
                       change.controllerName + " Changed Enclosure : " + getSerialNumberOrPlace(enclosure));
        raiseAlertIfChanged(enclosure, previous.getFanStatus(), enclosure.getFanStatus());
        raiseAlertIfChanged(enclosure, previous.getPowerSupplyStatus(), enclosure.getPowerSupplyStatus());
        raiseAlertIfChanged(enclosure, previous.getTempSensorStatus(), enclosure.getTempSensorStatus());
    };
    auto const newEnclosures =
        compareAndFindNewDevices(change.logger, change.controllerName, "Enclosure", change.previousState.enclosures,
                                 change.newState.enclosures, reportEnclosureChanges);
    // Report only failed fans and critical temperatures of new enclosures. Ignore less serious problems, because the
    // fans may still be starting.
    for (auto const& enclosure : newEnclosures) {
        auto const previous =
            getRecordBeforeAbsence(change.publishedController.previousCheckedState->enclosures, enclosure);
        if (auto const fans = enclosure.getFanStatus(); fans == EnclosureFanStatusTypeEnum::failed)
            raiseAlertIfChanged(enclosure, previous.getFanStatus(), fans);
        if (auto const temperature = enclosure.getTempSensorStatus();
            temperature == EnclosureTempSensorStatusTypeEnum::critical)
            raiseAlertIfChanged(enclosure, previous.getTempSensorStatus(), temperature);
    }
}

void raiseAlertsForDriveChanges(StateChange const& change)
{
    auto const& publishedDrives = change.publishedController.drives;
    auto const raiseAlertIfNeeded = [&](RilexPhysicalDisk const& drive, std::optional<RilexDriveEvent> event,
                                        auto status, char const* description) {
        if (event)
            change.pass.raise(
                makeDriveAlert(*event, change.controller, drive, static_cast<uint32_t>(status),
                               {description, findInstancePath(publishedDrives, &PublishedDrive::diskDrive, drive)}));
    };
    auto const reportDriveChanges = [&](RilexPhysicalDisk const& previous, RilexPhysicalDisk const& drive) {
        logDifferences(change.logger, "VZ Physical Disk", driveProperties, previous, drive,
                       change.controllerName + " Changed Physical Disk: " + getSerialNumberOrPlace(drive));
        if (auto const status = drive.getStatus(); status != previous.getStatus())
            raiseAlertIfNeeded(drive, getAlertEvent(previous.getStatus(), status), status, "DiskDriveStatusChange");
        if (auto const wearStatus = drive.getSSDWearStatus(); wearStatus != previous.getSSDWearStatus())
            raiseAlertIfNeeded(drive, getAlertEvent(wearStatus), wearStatus, "DiskDriveSSDStatusChange");
    };
    auto const newDrives =
        compareAndFindNewDevices(change.logger, change.controllerName, "Physical Disk", change.previousState.drives,
                                 change.newState.drives, reportDriveChanges);
    for (auto const& drive : newDrives) {
        auto const wornOut = RilexPhysicalDiskSSDWearStatusEnum::wornOut;
        if (auto const event = getHotPlugAlertEvent(drive.getStatus()))
            raiseAlertIfNeeded(drive, event, drive.getStatus(), "DiskDriveStatusChange");
        else if (drive.getSSDWearStatus() == wornOut) // some controllers report a worn-out drive as OK
            raiseAlertIfNeeded(drive, driveWornOut, wornOut, "DiskDriveSSDStatusChange");
    }
}

void raiseAlertsForVolumeChanges(StateChange const& change)
{
    auto const& publishedVolumes = change.publishedController.volumes;
    auto const raiseAlertIfChanged = [&](RilexLogicalDisk const& previous, RilexLogicalDisk const& volume) {
        if (auto const event = getAlertEvent(volume.getStatus()); event && volume.getStatus() != previous.getStatus())
            change.pass.raise(
                makeVolumeAlert(*event, change.controller, volume, toOperationalStatuses(previous.getStatus()),
                                toOperationalStatuses(volume.getStatus()),
                                {"StorageVolumeStateChange",
                                 findInstancePath(publishedVolumes, &PublishedVolume::storageVolume, volume)}));
    };
    auto const reportVolumeChanges = [&](RilexLogicalDisk const& previous, RilexLogicalDisk const& volume) {
        logDifferences(change.logger, "VZ Logical Disk", volumeProperties, previous, volume,
                       change.controllerName + " Changed Logical Disk: " + getSerialNumberOrPlace(volume));
        raiseAlertIfChanged(previous, volume);
    };
    auto const newVolumes =
        compareAndFindNewDevices(change.logger, change.controllerName, "Logical Disk", change.previousState.volumes,
                                 change.newState.volumes, reportVolumeChanges);
    // Report only failures of new volumes. Any other status can occur while the controller is creating the volume.
    for (auto const& volume : newVolumes)
        if (getAlertEvent(volume.getStatus()) == volumeFailed)
            raiseAlertIfChanged(
                getRecordBeforeAbsence(change.publishedController.previousCheckedState->volumes, volume), volume);
}

} // namespace

void raiseAlertsForInitialProblems(Pass& pass, PublishedController const& publishedController,
                                   RilexState const& previousState, RilexState const& newState)
{
    using OperationalStatus = controllerOperationalStatusEnum;
    auto const& data = *newState.data.lastKnown();
    AlertedController const controller = {publishedController.controller.index, data};

    auto const status = getValue(data, &Data::getControllerOperationalStatus);
    if (!previousState.data.lastKnown() && status != OperationalStatus::ok && status != OperationalStatus::removed) {
        auto const path = publishedController.arrayController->getPath().str();
        if (getValue(data, &Data::getControllerStatus) == controllerStatusEnum::error)
            pass.raise(makeControllerAlert(controllerFailed, controller, {"ControllerStateChange", path}));
        auto const cacheEvent = getAlertEvent(getValue(data, &Data::getCacheStatus).value_or(cacheStatusEnum::unknown));
        if (cacheEvent && *cacheEvent != cacheOk)
            pass.raise(makeCacheAlert(*cacheEvent, controller, {"ControllerCacheStateChange", path}));
        auto const batteryEvent =
            getAlertEvent(getValue(data, &Data::getBatteryStatus).value_or(batteryStatusEnum::unknown));
        if (batteryEvent && *batteryEvent != batteryOk)
            pass.raise(makeCacheAlert(*batteryEvent, controller, {"ControllerBatteryStateChange", path}));
    }
    for (auto const& enclosure : getRecordsIfReadForFirstTime(previousState.enclosures, newState.enclosures)) {
        if (enclosure.getOverallStatus() == EnclosureStatusTypeEnum::ok)
            continue;
        auto const path = findInstancePath(publishedController.enclosures, &PublishedEnclosure::processor, enclosure);
        for (auto const event :
             {getAlertEvent(enclosure.getFanStatus()), getAlertEvent(enclosure.getPowerSupplyStatus()),
              getAlertEvent(enclosure.getTempSensorStatus())}) {
            if (event == fansDegraded || event == fansFailed || event == powerRedundancyDegraded ||
                event == temperatureWarning || event == temperatureCritical)
                pass.raise(makeEnclosureAlert(*event, controller, enclosure, path));
        }
    }
    for (auto const& volume : getRecordsIfReadForFirstTime(previousState.volumes, newState.volumes)) {
        auto const path = findInstancePath(publishedController.volumes, &PublishedVolume::storageVolume, volume);
        if (auto const event = getAlertEvent(volume.getStatus()); event && *event != volumeOk)
            pass.raise(makeVolumeAlert(*event, controller, volume, {}, toOperationalStatuses(volume.getStatus()),
                                       {"LogicalVolumeStateChange", path}));
    }
    for (auto const& drive : getRecordsIfReadForFirstTime(previousState.drives, newState.drives)) {
        auto const path = findInstancePath(publishedController.drives, &PublishedDrive::diskDrive, drive);
        if (auto const event = getInitialAlertEvent(drive.getStatus()); event && *event != driveOk)
            pass.raise(makeDriveAlert(*event, controller, drive, static_cast<uint32_t>(drive.getStatus()),
                                      {"DiskDriveStatusChange", path}));
        auto const wearStatus = drive.getSSDWearStatus();
        if (auto const event = getAlertEvent(wearStatus); event && *event != wearOk && drive.getSupportsGasGauge())
            pass.raise(makeDriveAlert(*event, controller, drive, static_cast<uint32_t>(wearStatus),
                                      {"DiskDriveSSDWearOutStatusChange", path}));
    }
}

void raiseAlertsForChanges(Pass& pass, PublishedController const& publishedController, RilexState const& previousState,
                           RilexState const& newState, Logger const& logger)
{
    auto const& data = *newState.data.lastKnown();
    auto const serialNumber = getValue(data, &Data::getControllerSerialNumber).value_or("");
    StateChange const change = {.pass = pass,
                                .publishedController = publishedController,
                                .previousState = previousState,
                                .newState = newState,
                                .logger = logger,
                                .controller = {publishedController.controller.index, data},
                                .controllerName = "VZ " + serialNumber};
    raiseAlertsForControllerChanges(change);
    raiseAlertsForEnclosureChanges(change);
    raiseAlertsForDriveChanges(change);
    raiseAlertsForVolumeChanges(change);
}

} // namespace ZMV
