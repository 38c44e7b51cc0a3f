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

std::optional<RilexDriveEvent> getAlertEvent(RilexPhysicalDiskSSDWearStatusEnum status)
{
    static constexpr RilexDriveEvent events[] = {
        wearUnknown, wearOk, wearFiftySixDaysLeft, wearFivePercentLeft, wearTwoPercentLeft, driveWornOut};
    auto const number = static_cast<uint32_t>(status);
    return number < std::size(events) ? std::optional(events[number]) : std::nullopt;
}

// Why the status of a device is checked.
enum class Occasion {
    start,    // the devices of this kind have been read for the first time
    addition, // the device has been added later
    change,   // the device was already listed, or has replaced a device that was listed
};

// The functions shouldBeReported() return true if an event should be reported on this occasion.

bool shouldBeReported(RilexEnclosureEvent event, Occasion occasion)
{
    switch (occasion) {
    case Occasion::start:
        return event == fansDegraded || event == fansFailed || event == powerRedundancyDegraded ||
               event == temperatureWarning || event == temperatureCritical;
    // Ignore less serious problems of a new enclosure, because its fans may still be starting.
    case Occasion::addition: return event == fansFailed || event == temperatureCritical;
    default: return true;
    }
}

bool shouldBeReported(RilexDriveEvent event, Occasion occasion)
{
    switch (occasion) {
    case Occasion::start: return event != driveOk && event != wearOk;
    // Report a new drive only if it should be replaced. Statuses such as `rebuilding` are normal for a new drive.
    case Occasion::addition:
        return event == driveFailed || event == drivePredictedToFail || event == driveWornOut ||
               event == driveNotAuthenticated;
    default: return true;
    }
}

bool shouldBeReported(RilexVolumeEvent event, Occasion occasion)
{
    switch (occasion) {
    case Occasion::start: return event != volumeOk;
    // Report only failures of a new volume. Any other status can occur while the controller is creating the volume.
    case Occasion::addition: return event == volumeFailed;
    default: return true;
    }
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

    bool isControllerNew() const { return !previousState.data.lastKnown(); }
};

void raiseAlertsForInitialControllerProblems(StateChange const& change)
{
    using OperationalStatus = controllerOperationalStatusEnum;
    auto const& data = *change.newState.data.lastKnown();
    auto const status = getValue(data, &Data::getControllerOperationalStatus);
    if (status == OperationalStatus::ok || status == OperationalStatus::removed)
        return;
    auto const path = change.publishedController.arrayController->getPath().str();
    if (getValue(data, &Data::getControllerStatus) == controllerStatusEnum::error)
        change.pass.raise(makeControllerAlert(controllerFailed, change.controller, {"ControllerStateChange", path}));
    auto const cacheEvent = getAlertEvent(getValue(data, &Data::getCacheStatus).value_or(cacheStatusEnum::unknown));
    if (cacheEvent && *cacheEvent != cacheOk)
        change.pass.raise(makeCacheAlert(*cacheEvent, change.controller, {"ControllerCacheStateChange", path}));
    auto const batteryEvent =
        getAlertEvent(getValue(data, &Data::getBatteryStatus).value_or(batteryStatusEnum::unknown));
    if (batteryEvent && *batteryEvent != batteryOk)
        change.pass.raise(makeCacheAlert(*batteryEvent, change.controller, {"ControllerBatteryStateChange", path}));
}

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

// The functions raiseAlerts() raise alerts about a device whose status differs from the status in `previous`. If there
// is no earlier record of the device, the status in `previous` is unknown.

void raiseAlerts(StateChange const& change, RilexEnclosure const& previous, RilexEnclosure const& enclosure,
                 Occasion occasion)
{
    auto const raiseAlertIfChanged = [&](auto previousStatus, auto status) {
        auto const event = getAlertEvent(status);
        if (!event || status == previousStatus || !shouldBeReported(*event, occasion))
            return;
        auto const path =
            findInstancePath(change.publishedController.enclosures, &PublishedEnclosure::processor, enclosure);
        change.pass.raise(makeEnclosureAlert(*event, change.controller, enclosure, path));
    };
    raiseAlertIfChanged(previous.getFanStatus(), enclosure.getFanStatus());
    raiseAlertIfChanged(previous.getPowerSupplyStatus(), enclosure.getPowerSupplyStatus());
    raiseAlertIfChanged(previous.getTempSensorStatus(), enclosure.getTempSensorStatus());
}

void raiseAlerts(StateChange const& change, RilexPhysicalDisk const& previous, RilexPhysicalDisk const& drive,
                 Occasion occasion)
{
    // Returns true if the event is reported.
    auto const raiseAlert = [&](std::optional<RilexDriveEvent> event, auto status, char const* description) {
        if (!event || !shouldBeReported(*event, occasion))
            return false;
        auto const path = findInstancePath(change.publishedController.drives, &PublishedDrive::diskDrive, drive);
        change.pass.raise(
            makeDriveAlert(*event, change.controller, drive, static_cast<uint32_t>(status), {description, path}));
        return true;
    };
    auto const status = drive.getStatus();
    auto const wearStatus = drive.getSSDWearStatus();
    switch (occasion) {
    case Occasion::start:
        raiseAlert(getInitialAlertEvent(status), status, "DiskDriveStatusChange");
        raiseAlert(getAlertEvent(wearStatus), wearStatus, "DiskDriveSSDWearOutStatusChange");
        break;
    case Occasion::addition:
        // Ignore `previous`: if a failed drive is pulled and inserted again, the failure is reported again. Some
        // controllers report a worn-out drive as OK, so also check its wear.
        if (!raiseAlert(getInitialAlertEvent(status), status, "DiskDriveStatusChange"))
            raiseAlert(getAlertEvent(wearStatus), wearStatus, "DiskDriveSSDStatusChange");
        break;
    case Occasion::change:
        if (status != previous.getStatus())
            raiseAlert(getAlertEvent(previous.getStatus(), status), status, "DiskDriveStatusChange");
        if (wearStatus != previous.getSSDWearStatus())
            raiseAlert(getAlertEvent(wearStatus), wearStatus, "DiskDriveSSDStatusChange");
        break;
    }
}

void raiseAlerts(StateChange const& change, RilexLogicalDisk const& previous, RilexLogicalDisk const& volume,
                 Occasion occasion)
{
    auto const event = getAlertEvent(volume.getStatus());
    if (!event || volume.getStatus() == previous.getStatus() || !shouldBeReported(*event, occasion))
        return;
    bool const isStart = occasion == Occasion::start;
    auto const path = findInstancePath(change.publishedController.volumes, &PublishedVolume::storageVolume, volume);
    change.pass.raise(makeVolumeAlert(*event, change.controller, volume,
                                      isStart ? std::vector<uint16_t>() : toOperationalStatuses(previous.getStatus()),
                                      toOperationalStatuses(volume.getStatus()),
                                      {isStart ? "LogicalVolumeStateChange" : "StorageVolumeStateChange", path}));
}

// Compares the devices of one kind in two states of a controller. Logs the differences, and raises alerts.
template <class Record, size_t count>
void compareDevices(StateChange const& change, char const* kind, PolledValue<std::vector<Record>> RilexState::*list,
                    LoggedProperty<Record> const (&properties)[count])
{
    auto const& previousList = change.previousState.*list;
    auto const& previousRecords = getLastKnownRecords(previousList);
    auto const& records = getLastKnownRecords(change.newState.*list);
    // Returns, for example, "VZ P123ABC Removed Physical Disk: A01". There is a space before the colon in "Removed
    // Enclosure : ENC1" and "Changed Enclosure : ENC1", but not in "Added Enclosure: ENC1".
    auto const describe = [&](std::string const& difference, Record const& record) {
        bool const hasSpace = std::is_same_v<Record, RilexEnclosure> && difference != "Added";
        return change.controllerName + ' ' + difference + ' ' + kind + (hasSpace ? " : " : ": ") +
               getSerialNumberOrPlace(record);
    };
    std::set<Record const*> remainingRecords; // the previous records of devices that are still listed
    for (auto const& record : records)
        remainingRecords.insert(findPreviousRecord(previousRecords, record));
    for (auto const& record : previousRecords) {
        if (!remainingRecords.contains(&record))
            change.logger.info("%s", describe("Removed", record).c_str());
    }
    for (auto const& record : records) {
        auto const* previous = findPreviousRecord(previousRecords, record);
        if (!previous) {
            if (!change.isControllerNew())
                change.logger.info("%s", describe("Added", record).c_str());
            auto const replaced = std::ranges::find_if(previousRecords, [&](auto const& candidate) {
                return shouldBeComparedWith(record, candidate) && !remainingRecords.contains(&candidate);
            });
            previous = replaced == previousRecords.end() ? nullptr : &*replaced;
        }
        if (previous) {
            logDifferences(change.logger, std::string("VZ ") + kind, properties, *previous, record,
                           describe("Changed", record));
            raiseAlerts(change, *previous, record, Occasion::change);
            continue;
        }
        // If the device was missing only from the previous state, compare it with the state before that one. Otherwise,
        // the same problem would be reported again.
        auto const* const older =
            findPreviousRecord(getLastKnownRecords((*change.publishedController.previousCheckedState).*list), record);
        raiseAlerts(change, older ? *older : record.copyWithUnknownStatus(), record,
                    previousList.lastKnown() ? Occasion::addition : Occasion::start);
    }
}

} // namespace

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
    if (change.isControllerNew())
        raiseAlertsForInitialControllerProblems(change);
    else
        raiseAlertsForControllerChanges(change);
    compareDevices(change, "Enclosure", &RilexState::enclosures, enclosureProperties);
    compareDevices(change, "Physical Disk", &RilexState::drives, driveProperties);
    compareDevices(change, "Logical Disk", &RilexState::volumes, volumeProperties);
}

} // namespace ZMV
