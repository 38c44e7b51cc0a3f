#include "changes.h"

#include "Properties.h"

#include <optional>

namespace ZMV {

namespace {

using Data = RilexControllerData;
using Drive = RilexPhysicalDisk;
using Volume = RilexLogicalDisk;
using Enclosure = RilexEnclosure;
using DriveStatus = RilexPhysicalDiskStatusEnum;
using VolumeStatus = RilexLogicalDiskStatusEnum;

// One fact of a record, as the log tells it.
template <class Record>
struct Fact {
    char const* name;
    std::string (*text)(Record const&);
};

template <class Code>
std::string coded(std::string (*text)(Code), Code code)
{
    return text(code) + " (" + std::to_string(static_cast<uint32_t>(code)) + ")";
}

template <class Code>
std::string coded(std::string (*text)(Code), Data const& data, int (Data::*getter)(Code&) const)
{
    return coded(text, valueOf(data, getter).value_or(Code()));
}

template <class Value>
std::string number(Data const& data, int (Data::*getter)(Value&) const)
{
    return std::to_string(valueOf(data, getter).value_or(Value()));
}

constexpr Fact<Data> controllerFacts[] = {
    {"Op Status",
     [](auto& data) { return coded(Data::operationalStatusToStr, data, &Data::getControllerOperationalStatus); }},
    {"FW", [](auto& data) { return valueOf(data, &Data::getFWVersion).value_or(""); }},
    {"Battery Status", [](auto& data) { return coded(Data::batteryStatusToStr, data, &Data::getBatteryStatus); }},
    {"Cache Board Present",
     [](auto& data) { return coded(Data::cacheBoardPresentToStr, data, &Data::getCacheBoardPresent); }},
    {"Cache Has Battery",
     [](auto& data) { return coded(Data::cacheHasBatteryToStr, data, &Data::getCacheHasBattery); }},
    {"Cache Status", [](auto& data) { return coded(Data::cacheStatusToStr, data, &Data::getCacheStatus); }},
    {"Parity Cache Read Errors", [](auto& data) { return number(data, &Data::getCacheParityReadErrors); }},
    {"Parity Cache Write Errors", [](auto& data) { return number(data, &Data::getCacheParityWriteErrors); }},
    {"Rebuild Priority", [](auto& data) { return coded(Data::rebuildPriorityToStr, data, &Data::getRebuildPriority); }},
    {"Expand Priority", [](auto& data) { return coded(Data::expandPriorityToStr, data, &Data::getExpandPriority); }},
    {"Number of SAS Ports", [](auto& data) { return number(data, &Data::getNumberOfSASPorts); }},
    {"Number of SCSI Buses", [](auto& data) { return number(data, &Data::getNumberOfSCSIBuses); }},
    {"Cache State", [](auto& data) { return coded(Data::cacheStateToStr, data, &Data::getCacheState); }},
};

constexpr Fact<Enclosure> enclosureFacts[] = {
    {"Box", [](auto& enclosure) { return std::to_string(enclosure.getBoxNumber()); }},
    {"Path", [](auto& enclosure) { return pathsToUserStr(enclosure.getPaths(), -1); }},
    {"Fan Status", [](auto& enclosure) { return coded(Enclosure::FanStatusToStr, enclosure.getFanStatus()); }},
    {"Power Supply Status",
     [](auto& enclosure) { return coded(Enclosure::PowerSupplyStatusToStr, enclosure.getPowerSupplyStatus()); }},
    {"Temp Sensor Status",
     [](auto& enclosure) { return coded(Enclosure::TempSensorStatusToStr, enclosure.getTempSensorStatus()); }},
};

constexpr Fact<Drive> driveFacts[] = {
    {"Box", [](auto& drive) { return std::to_string(drive.getBox()); }},
    {"Bay", [](auto& drive) { return std::to_string(drive.getBay()); }},
    {"Path", [](auto& drive) { return pathsToUserStr(drive.getPaths(), -1); }},
    {"Status", [](auto& drive) { return coded(Drive::diskStatusToStr, drive.getStatus()); }},
    {"SSD Status", [](auto& drive) { return coded(Drive::SSDWearStatusToStr, drive.getSSDWearStatus()); }},
    {"Config", [](auto& drive) { return coded(Drive::diskConfigToStr, drive.getConfiguration()); }},
    {"Has MNP", [](auto& drive) { return std::to_string(drive.hasMNPData()); }},
    {"Active Spare", [](auto& drive) { return std::to_string(drive.getIsActiveSpare()); }},
};

constexpr Fact<Volume> volumeFacts[] = {
    {"Total Blocks", [](auto& volume) { return std::to_string(volume.getTotalBlocks()); }},
    {"Drive Label", [](auto& volume) { return volume.getDriveLabel(); }},
    {"Tolerance", [](auto& volume) { return coded(Volume::toleranceToStr, volume.getTolerance()); }},
    {"Status", [](auto& volume) { return coded(Volume::statusToStr, volume.getStatus()); }},
};

template <class Record, size_t count>
void logDifferences(Logger const& logger, std::string const& subject, Fact<Record> const (&facts)[count],
                    Record const& before, Record const& now)
{
    for (auto const& fact : facts) {
        if (auto const old = fact.text(before), current = fact.text(now); old != current)
            logger.info("%s %s Change Old: %s, New: %s", subject.c_str(), fact.name, old.c_str(), current.c_str());
    }
}

// Whether a device that isn't recognised is compared with another one all the same. A drive that fails may not tell its
// serial number any more; the fans of a box are well again when another enclosure takes its place.
bool takesPlaceOf(Drive const& drive, Drive const& old)
{
    return (drive.getSerialNumber().empty() || old.getSerialNumber().empty()) &&
           drive.getEnclosureBoxNumber() == old.getEnclosureBoxNumber() && drive.getBay() == old.getBay();
}

bool takesPlaceOf(Enclosure const& enclosure, Enclosure const& old)
{
    return enclosure.getEnclosureBoxNumber() == old.getEnclosureBoxNumber();
}

bool takesPlaceOf(Volume const&, Volume const&)
{
    return false;
}

// Logs which records have gone and come, and visits those that can be compared with an old one.
template <class Record, class Visit>
void compare(Logger const& logger, std::string const& controller, char const* kind,
             Reading<std::vector<Record>> const& toldBefore, Reading<std::vector<Record>> const& told,
             Visit const& visit)
{
    auto const& before = lastOf(toldBefore);
    auto const& now = lastOf(told);
    auto const tell = [&](char const* what, Record const& record) {
        logger.info("%s %s %s: %s", controller.c_str(), what, kind, record.getSerialNumber().c_str());
    };
    for (auto const& record : before) {
        if (!findRecord(now, record.identity()))
            tell("Removed", record);
    }
    for (auto const& record : now) {
        if (auto const* const old = findRecord(before, record.identity())) {
            visit(*old, record);
            continue;
        }
        tell("Added", record);
        auto const old = std::ranges::find_if(before, [&](auto const& other) {
            return takesPlaceOf(record, other) && !findRecord(now, other.identity());
        });
        if (old != before.end())
            visit(*old, record);
    }
}

std::optional<RilexEvent> eventOf(batteryStatusEnum status)
{
    switch (status) {
    case batteryStatusEnum::ok: return batteryOk;
    case batteryStatusEnum::failed: return batteryFailed;
    case batteryStatusEnum::notFullyCharged: return batteryNotCharged;
    default: return std::nullopt;
    }
}

std::optional<RilexEvent> eventOf(cacheStatusEnum status)
{
    switch (status) {
    case cacheStatusEnum::ok: return cacheOk;
    case cacheStatusEnum::temporarilyDisabled: return cacheTemporarilyDisabled;
    case cacheStatusEnum::permanentlyDisabled: return cachePermanentlyDisabled;
    default: return std::nullopt;
    }
}

std::optional<RilexEnclosureEvent> eventOf(EnclosureFanStatusTypeEnum status)
{
    switch (status) {
    case EnclosureFanStatusTypeEnum::ok: return fansOk;
    case EnclosureFanStatusTypeEnum::degraded: return fansDegraded;
    case EnclosureFanStatusTypeEnum::failed: return fansFailed;
    default: return std::nullopt;
    }
}

std::optional<RilexEnclosureEvent> eventOf(EnclosurePowerSupplyStatusTypeEnum status)
{
    switch (status) {
    case EnclosurePowerSupplyStatusTypeEnum::nonRedundant: return powerNotRedundant;
    case EnclosurePowerSupplyStatusTypeEnum::redundant: return powerRedundant;
    case EnclosurePowerSupplyStatusTypeEnum::redundantDegraded: return powerRedundancyDegraded;
    default: return std::nullopt;
    }
}

std::optional<RilexEnclosureEvent> eventOf(EnclosureTempSensorStatusTypeEnum status)
{
    switch (status) {
    case EnclosureTempSensorStatusTypeEnum::ok: return temperatureOk;
    case EnclosureTempSensorStatusTypeEnum::warning: return temperatureWarning;
    case EnclosureTempSensorStatusTypeEnum::critical: return temperatureCritical;
    default: return std::nullopt;
    }
}

std::optional<RilexVolumeEvent> eventOf(VolumeStatus status)
{
    switch (status) {
    case VolumeStatus::ok: return volumeOk;
    case VolumeStatus::failed:
    case VolumeStatus::failedOnAllPaths: return volumeFailed;
    default: return status >= VolumeStatus::badDriveConnection ? std::optional(volumeDegraded) : std::nullopt;
    }
}

std::vector<uint16_t> operationalStatusesOf(VolumeStatus status)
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

// A path that fails, and one that comes back, is no news: the drive goes on working.
std::optional<RilexDriveEvent> eventOf(DriveStatus before, DriveStatus now)
{
    if ((before == DriveStatus::ok && now == DriveStatus::onePathFailed) ||
        (before == DriveStatus::onePathFailed && now == DriveStatus::ok))
        return std::nullopt;
    switch (now) {
    case DriveStatus::ok: return driveOk;
    case DriveStatus::predictiveFailure: return drivePredictedToFail;
    case DriveStatus::failed:
    case DriveStatus::failedOnAllPaths: return driveFailed;
    case DriveStatus::rebuilding: return driveRebuilding;
    default: return now >= DriveStatus::eraseQueued ? std::optional(driveDegraded) : std::nullopt;
    }
}

// When the provider starts, some conditions have events of their own, and others none.
std::optional<RilexDriveEvent> eventAtStart(DriveStatus status)
{
    if (status == DriveStatus::wornOut)
        return driveWornOut;
    if (status == DriveStatus::notAuthenticated)
        return driveNotAuthenticated;
    return status > DriveStatus::notAuthenticated ? std::nullopt : eventOf(DriveStatus::ok, status);
}

std::optional<RilexDriveEvent> eventOf(RilexPhysicalDiskSSDWearStatusEnum status)
{
    static constexpr RilexDriveEvent events[] = {
        wearUnknown, wearOk, wearFiftySixDaysLeft, wearFivePercentLeft, wearTwoPercentLeft, driveWornOut};
    auto const number = static_cast<uint32_t>(status);
    return number < std::size(events) ? std::optional(events[number]) : std::nullopt;
}

} // namespace

std::vector<Alert> alertsAtStart(int controllerIndex, RilexState const& before, RilexState const& now,
                                 RilexPaths const& paths)
{
    using OperationalStatus = controllerOperationalStatusEnum;
    auto const& data = *now.data.last();
    AlertingController const controller = {controllerIndex, data};
    std::vector<Alert> alerts;

    auto const status = valueOf(data, &Data::getControllerOperationalStatus);
    if (!before.data.last() && status != OperationalStatus::ok && status != OperationalStatus::removed) {
        if (valueOf(data, &Data::getControllerStatus) == controllerStatusEnum::error)
            alerts.push_back(
                controllerAlert(controllerFailed, controller, {"ControllerStateChange", paths.controller}));
        auto const cache = eventOf(valueOf(data, &Data::getCacheStatus).value_or(cacheStatusEnum::unknown));
        if (cache && *cache != cacheOk)
            alerts.push_back(cacheAlert(*cache, controller, {"ControllerCacheStateChange", paths.controller}));
        auto const battery = eventOf(valueOf(data, &Data::getBatteryStatus).value_or(batteryStatusEnum::unknown));
        if (battery && *battery != batteryOk)
            alerts.push_back(cacheAlert(*battery, controller, {"ControllerBatteryStateChange", paths.controller}));
    }
    for (auto const& enclosure : firstOf(before.enclosures, now.enclosures)) {
        if (enclosure.getOverallStatus() == EnclosureStatusTypeEnum::ok)
            continue;
        for (auto const event : {eventOf(enclosure.getFanStatus()), eventOf(enclosure.getPowerSupplyStatus()),
                                 eventOf(enclosure.getTempSensorStatus())}) {
            if (event == fansDegraded || event == fansFailed || event == powerRedundancyDegraded ||
                event == temperatureWarning || event == temperatureCritical)
                alerts.push_back(enclosureAlert(*event, controller, enclosure, paths.enclosureProcessor(enclosure)));
        }
    }
    for (auto const& volume : firstOf(before.volumes, now.volumes)) {
        if (auto const event = eventOf(volume.getStatus()); event && *event != volumeOk)
            alerts.push_back(volumeAlert(*event, controller, volume, {}, operationalStatusesOf(volume.getStatus()),
                                         {"LogicalVolumeStateChange", paths.volume(volume)}));
    }
    for (auto const& drive : firstOf(before.drives, now.drives)) {
        auto const path = paths.drive(drive);
        if (auto const event = eventAtStart(drive.getStatus()); event && *event != driveOk)
            alerts.push_back(driveAlert(*event, controller, drive, static_cast<uint32_t>(drive.getStatus()),
                                        {"DiskDriveStatusChange", path}));
        auto const wear = drive.getSSDWearStatus();
        if (auto const event = eventOf(wear); event && *event != wearOk && drive.getSupportsGasGauge())
            alerts.push_back(driveAlert(*event, controller, drive, static_cast<uint32_t>(wear),
                                        {"DiskDriveSSDWearOutStatusChange", path}));
    }
    return alerts;
}

std::vector<Alert> alertsOfChanges(int controllerIndex, RilexState const& before, RilexState const& now,
                                   RilexPaths const& paths, bool indicationsEnabled, Logger const& logger)
{
    auto const& data = *now.data.last();
    auto const& oldData = *before.data.last();
    AlertingController const controller = {controllerIndex, data};
    auto const name = "VZ " + valueOf(data, &Data::getControllerSerialNumber).value_or("");
    std::vector<Alert> alerts;
    // The new value of what a getter tells, if it is another one.
    auto const changed = [&](auto getter) {
        auto const value = valueOf(data, getter);
        return value == valueOf(oldData, getter) ? std::nullopt : value;
    };

    logDifferences(logger, name + " Data", controllerFacts, oldData, data);
    if (auto const status = changed(&Data::getControllerOperationalStatus); status && indicationsEnabled) {
        if (*status == controllerOperationalStatusEnum::ok || *status == controllerOperationalStatusEnum::error)
            alerts.push_back(
                controllerAlert(*status == controllerOperationalStatusEnum::ok ? controllerOk : controllerFailed,
                                controller, {"ControllerStateChange", paths.controller}));
    }
    if (auto const status = changed(&Data::getBatteryStatus)) {
        if (auto const event = eventOf(*status))
            alerts.push_back(cacheAlert(*event, controller, {"ControllerBatteryStateChange", paths.controller}));
    }
    if (auto const status = changed(&Data::getCacheStatus)) {
        if (auto const event = eventOf(*status))
            alerts.push_back(cacheAlert(*event, controller, {"ControllerCacheStateChange", paths.controller}));
    }

    compare(logger, name, "Enclosure", before.enclosures, now.enclosures, [&](auto const& old, auto const& enclosure) {
        logDifferences(logger, "VZ Enclosure", enclosureFacts, old, enclosure);
        auto const tell = [&](auto oldStatus, auto status) {
            if (auto const event = eventOf(status); event && status != oldStatus && indicationsEnabled)
                alerts.push_back(enclosureAlert(*event, controller, enclosure, paths.enclosureProcessor(enclosure)));
        };
        tell(old.getFanStatus(), enclosure.getFanStatus());
        tell(old.getPowerSupplyStatus(), enclosure.getPowerSupplyStatus());
        tell(old.getTempSensorStatus(), enclosure.getTempSensorStatus());
    });
    compare(logger, name, "Physical Disk", before.drives, now.drives, [&](auto const& old, auto const& drive) {
        logDifferences(logger, "VZ Physical Disk", driveFacts, old, drive);
        auto const tell = [&](std::optional<RilexDriveEvent> event, auto oldStatus, auto status, char const* tag) {
            if (event && status != oldStatus && indicationsEnabled)
                alerts.push_back(
                    driveAlert(*event, controller, drive, static_cast<uint32_t>(status), {tag, paths.drive(drive)}));
        };
        tell(eventOf(old.getStatus(), drive.getStatus()), old.getStatus(), drive.getStatus(), "DiskDriveStatusChange");
        tell(eventOf(drive.getSSDWearStatus()), old.getSSDWearStatus(), drive.getSSDWearStatus(),
             "DiskDriveSSDStatusChange");
    });
    compare(logger, name, "Logical Disk", before.volumes, now.volumes, [&](auto const& old, auto const& volume) {
        logDifferences(logger, "VZ Logical Disk", volumeFacts, old, volume);
        if (auto const event = eventOf(volume.getStatus());
            event && volume.getStatus() != old.getStatus() && indicationsEnabled)
            alerts.push_back(volumeAlert(*event, controller, volume, operationalStatusesOf(old.getStatus()),
                                         operationalStatusesOf(volume.getStatus()),
                                         {"StorageVolumeStateChange", paths.volume(volume)}));
    });
    return alerts;
}

} // namespace ZMV
