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
    return coded(text, getValue(data, getter).value_or(Code()));
}

template <class Value>
std::string number(Data const& data, int (Data::*getter)(Value&) const)
{
    return std::to_string(getValue(data, getter).value_or(Value()));
}

constexpr Fact<Data> controllerFacts[] = {
    {"Op Status",
     [](auto& data) { return coded(Data::operationalStatusToStr, data, &Data::getControllerOperationalStatus); }},
    {"FW", [](auto& data) { return getValue(data, &Data::getFWVersion).value_or(""); }},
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

constexpr Fact<RilexEnclosure> enclosureFacts[] = {
    {"Box", [](auto& enclosure) { return std::to_string(enclosure.getBoxNumber()); }},
    {"Path", [](auto& enclosure) { return pathsToUserStr(enclosure.getPaths(), -1); }},
    {"Fan Status", [](auto& enclosure) { return coded(RilexEnclosure::FanStatusToStr, enclosure.getFanStatus()); }},
    {"Power Supply Status",
     [](auto& enclosure) { return coded(RilexEnclosure::PowerSupplyStatusToStr, enclosure.getPowerSupplyStatus()); }},
    {"Temp Sensor Status",
     [](auto& enclosure) { return coded(RilexEnclosure::TempSensorStatusToStr, enclosure.getTempSensorStatus()); }},
};

constexpr Fact<RilexPhysicalDisk> driveFacts[] = {
    {"Box", [](auto& drive) { return std::to_string(drive.getBox()); }},
    {"Bay", [](auto& drive) { return std::to_string(drive.getBay()); }},
    {"Path", [](auto& drive) { return pathsToUserStr(drive.getPaths(), -1); }},
    {"Status", [](auto& drive) { return coded(RilexPhysicalDisk::diskStatusToStr, drive.getStatus()); }},
    {"SSD Status", [](auto& drive) { return coded(RilexPhysicalDisk::SSDWearStatusToStr, drive.getSSDWearStatus()); }},
    {"Config", [](auto& drive) { return coded(RilexPhysicalDisk::diskConfigToStr, drive.getConfiguration()); }},
    {"Has MNP", [](auto& drive) { return std::to_string(drive.hasMNPData()); }},
    {"Active Spare", [](auto& drive) { return std::to_string(drive.getIsActiveSpare()); }},
};

constexpr Fact<RilexLogicalDisk> volumeFacts[] = {
    {"Total Blocks", [](auto& volume) { return std::to_string(volume.getTotalBlocks()); }},
    {"Drive Label", [](auto& volume) { return volume.getDriveLabel(); }},
    {"Tolerance", [](auto& volume) { return coded(RilexLogicalDisk::toleranceToStr, volume.getTolerance()); }},
    {"Status", [](auto& volume) { return coded(RilexLogicalDisk::statusToStr, volume.getStatus()); }},
};

// By its serial number, or by its place when it tells none.
std::string nameOf(auto const& record)
{
    auto const& serialNumber = record.getSerialNumber();
    return serialNumber.empty() ? record.identity().place : serialNumber;
}

// The title, unless it is empty, comes before the first difference.
template <class Record, size_t count>
void logDifferences(Logger const& logger, std::string const& subject, Fact<Record> const (&facts)[count],
                    Record const& before, Record const& now, std::string title = "")
{
    for (auto const& fact : facts) {
        auto const old = fact.text(before), current = fact.text(now);
        if (old == current)
            continue;
        if (!title.empty())
            logger.info("%s", std::exchange(title, "").c_str());
        logger.info("%s %s Change Old: %s, New: %s", subject.c_str(), fact.name, old.c_str(), current.c_str());
    }
}

// What a device was before; null when it is new.
template <class Record>
Record const* findBefore(std::vector<Record> const& before, Record const& now)
{
    return findRecord(before, now.identity());
}

// Another drive may have been known before by the serial number that this one has to itself now.
RilexPhysicalDisk const* findBefore(std::vector<RilexPhysicalDisk> const& before, RilexPhysicalDisk const& now)
{
    auto const* const known = findRecord(before, now.identity());
    if (known && now.hasStayedSince(*known))
        return known;
    auto const same = std::ranges::find_if(before, [&](auto const& drive) { return now.hasStayedSince(drive); });
    return same == before.end() ? known : &*same;
}

// Whether a device that isn't recognised is compared with another one all the same. A drive that fails may not tell its
// serial number any more; the fans of a box are well again when another enclosure takes its place.
bool takesPlaceOf(RilexPhysicalDisk const& drive, RilexPhysicalDisk const& old)
{
    return (drive.getSerialNumber().empty() || old.getSerialNumber().empty()) && drive.isInBayOf(old);
}

bool takesPlaceOf(RilexEnclosure const& enclosure, RilexEnclosure const& old)
{
    return enclosure.getEnclosureBoxNumber() == old.getEnclosureBoxNumber();
}

bool takesPlaceOf(RilexLogicalDisk const&, RilexLogicalDisk const&)
{
    return false;
}

// Logs which records have gone and come, and visits those that can be compared with an old one. Returns the others,
// unless all are told for the first time: they have had their first alerts.
template <class Record, class Visit>
std::vector<Record> compare(Logger const& logger, std::string const& controller, char const* kind,
                            PolledValue<std::vector<Record>> const& toldBefore,
                            PolledValue<std::vector<Record>> const& told, Visit const& visit)
{
    auto const& before = lastOf(toldBefore);
    auto const& now = lastOf(told);
    // "Removed Enclosure : ENC1", but "Added Enclosure: ENC1".
    auto const tell = [&](char const* what, char const* colon, Record const& record) {
        logger.info("%s %s %s%s %s", controller.c_str(), what, kind, colon, nameOf(record).c_str());
    };
    std::set<Record const*> stayed;
    for (auto const& record : now)
        stayed.insert(findBefore(before, record));
    for (auto const& record : before) {
        if (!stayed.contains(&record))
            tell("Removed", std::is_same_v<Record, RilexEnclosure> ? " :" : ":", record);
    }
    std::vector<Record> news;
    for (auto const& record : now) {
        if (auto const* const old = findBefore(before, record)) {
            visit(*old, record);
            continue;
        }
        tell("Added", ":", record);
        auto const old = std::ranges::find_if(
            before, [&](auto const& other) { return takesPlaceOf(record, other) && !stayed.contains(&other); });
        if (old != before.end())
            visit(*old, record);
        else
            news.push_back(record);
    }
    return toldBefore.lastKnown() ? news : std::vector<Record>();
}

// What a device that has come was before it went away for a moment. Its state is unknown when it is new.
template <class Record>
Record whenLastSeen(PolledValue<std::vector<Record>> const& earlier, Record const& record)
{
    auto const* const old = findBefore(lastOf(earlier), record);
    return old ? *old : record.silent();
}

std::optional<RilexControllerEvent> eventOf(controllerOperationalStatusEnum status)
{
    switch (status) {
    case controllerOperationalStatusEnum::ok: return controllerOk;
    case controllerOperationalStatusEnum::error: return controllerFailed;
    default: return std::nullopt;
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

// Of a drive that is told for the first time some conditions have events of their own, and others none.
std::optional<RilexDriveEvent> firstEventOf(DriveStatus status)
{
    if (status == DriveStatus::wornOut)
        return driveWornOut;
    if (status == DriveStatus::notAuthenticated)
        return driveNotAuthenticated;
    return status > DriveStatus::notAuthenticated ? std::nullopt : eventOf(DriveStatus::ok, status);
}

// Of one that is plugged in at work only what makes it unfit is news: data is rebuilt onto each replacement.
std::optional<RilexDriveEvent> eventOfNew(DriveStatus status)
{
    auto const event = firstEventOf(status);
    bool const isUnfit = event == driveFailed || event == drivePredictedToFail || event == driveWornOut ||
                         event == driveNotAuthenticated;
    return isUnfit ? event : std::nullopt;
}

std::optional<RilexDriveEvent> eventOf(RilexPhysicalDiskSSDWearStatusEnum status)
{
    static constexpr RilexDriveEvent events[] = {
        wearUnknown, wearOk, wearFiftySixDaysLeft, wearFivePercentLeft, wearTwoPercentLeft, driveWornOut};
    auto const number = static_cast<uint32_t>(status);
    return number < std::size(events) ? std::optional(events[number]) : std::nullopt;
}

// The path of what is published of a device; empty when it has gone meanwhile.
template <class Device, class Element>
std::string pathOf(std::map<RilexIdentity, Device> const& devices, Element* Device::*element, auto const& record)
{
    auto const device = devices.find(record.identity());
    return device == devices.end() ? "" : (device->second.*element)->getPath().str();
}

} // namespace

void raiseFirstAlerts(Pass& pass, PublishedController const& published, RilexState const& before, RilexState const& now)
{
    using OperationalStatus = controllerOperationalStatusEnum;
    auto const& data = *now.data.lastKnown();
    AlertingController const controller = {published.controller.index, data};

    auto const status = getValue(data, &Data::getControllerOperationalStatus);
    if (!before.data.lastKnown() && status != OperationalStatus::ok && status != OperationalStatus::removed) {
        auto const path = published.arrayController->getPath().str();
        if (getValue(data, &Data::getControllerStatus) == controllerStatusEnum::error)
            pass.raise(controllerAlert(controllerFailed, controller, {"ControllerStateChange", path}));
        auto const cache = eventOf(getValue(data, &Data::getCacheStatus).value_or(cacheStatusEnum::unknown));
        if (cache && *cache != cacheOk)
            pass.raise(cacheAlert(*cache, controller, {"ControllerCacheStateChange", path}));
        auto const battery = eventOf(getValue(data, &Data::getBatteryStatus).value_or(batteryStatusEnum::unknown));
        if (battery && *battery != batteryOk)
            pass.raise(cacheAlert(*battery, controller, {"ControllerBatteryStateChange", path}));
    }
    for (auto const& enclosure : firstOf(before.enclosures, now.enclosures)) {
        if (enclosure.getOverallStatus() == EnclosureStatusTypeEnum::ok)
            continue;
        auto const path = pathOf(published.enclosures, &PublishedEnclosure::processor, enclosure);
        for (auto const event : {eventOf(enclosure.getFanStatus()), eventOf(enclosure.getPowerSupplyStatus()),
                                 eventOf(enclosure.getTempSensorStatus())}) {
            if (event == fansDegraded || event == fansFailed || event == powerRedundancyDegraded ||
                event == temperatureWarning || event == temperatureCritical)
                pass.raise(enclosureAlert(*event, controller, enclosure, path));
        }
    }
    for (auto const& volume : firstOf(before.volumes, now.volumes)) {
        auto const path = pathOf(published.volumes, &PublishedVolume::storageVolume, volume);
        if (auto const event = eventOf(volume.getStatus()); event && *event != volumeOk)
            pass.raise(volumeAlert(*event, controller, volume, {}, operationalStatusesOf(volume.getStatus()),
                                   {"LogicalVolumeStateChange", path}));
    }
    for (auto const& drive : firstOf(before.drives, now.drives)) {
        auto const path = pathOf(published.drives, &PublishedDrive::diskDrive, drive);
        if (auto const event = firstEventOf(drive.getStatus()); event && *event != driveOk)
            pass.raise(driveAlert(*event, controller, drive, static_cast<uint32_t>(drive.getStatus()),
                                  {"DiskDriveStatusChange", path}));
        auto const wear = drive.getSSDWearStatus();
        if (auto const event = eventOf(wear); event && *event != wearOk && drive.getSupportsGasGauge())
            pass.raise(driveAlert(*event, controller, drive, static_cast<uint32_t>(wear),
                                  {"DiskDriveSSDWearOutStatusChange", path}));
    }
}

void raiseAlertsOfChanges(Pass& pass, PublishedController const& published, RilexState const& before,
                          RilexState const& now, Logger const& logger)
{
    auto const& data = *now.data.lastKnown();
    auto const& oldData = *before.data.lastKnown();
    AlertingController const controller = {published.controller.index, data};
    auto const path = published.arrayController->getPath().str();
    auto const name = "VZ " + getValue(data, &Data::getControllerSerialNumber).value_or("");
    logDifferences(logger, name + " Data", controllerFacts, oldData, data);

    // The event of what a getter tells, if that has changed.
    auto const newEvent = [&](auto getter) {
        auto const value = getValue(data, getter);
        return value && value != getValue(oldData, getter) ? eventOf(*value) : std::nullopt;
    };
    if (auto const event = newEvent(&Data::getControllerOperationalStatus))
        pass.raise(controllerAlert(*event, controller, {"ControllerStateChange", path}));
    // These two also while alerts are disabled.
    if (auto const event = newEvent(&Data::getBatteryStatus))
        pass.alerts.push_back(cacheAlert(*event, controller, {"ControllerBatteryStateChange", path}));
    if (auto const event = newEvent(&Data::getCacheStatus))
        pass.alerts.push_back(cacheAlert(*event, controller, {"ControllerCacheStateChange", path}));

    auto const tellOfEnclosure = [&](auto const& enclosure, auto oldStatus, auto status) {
        if (auto const event = eventOf(status); event && status != oldStatus)
            pass.raise(enclosureAlert(*event, controller, enclosure,
                                      pathOf(published.enclosures, &PublishedEnclosure::processor, enclosure)));
    };
    auto const newEnclosures = compare(
        logger, name, "Enclosure", before.enclosures, now.enclosures, [&](auto const& old, auto const& enclosure) {
            logDifferences(logger, "VZ Enclosure", enclosureFacts, old, enclosure,
                           name + " Changed Enclosure : " + nameOf(enclosure));
            tellOfEnclosure(enclosure, old.getFanStatus(), enclosure.getFanStatus());
            tellOfEnclosure(enclosure, old.getPowerSupplyStatus(), enclosure.getPowerSupplyStatus());
            tellOfEnclosure(enclosure, old.getTempSensorStatus(), enclosure.getTempSensorStatus());
        });
    for (auto const& enclosure : newEnclosures) { // only what has failed is news: its fans may still start
        auto const old = whenLastSeen(published.toldEarlier->enclosures, enclosure);
        if (auto const fans = enclosure.getFanStatus(); fans == EnclosureFanStatusTypeEnum::failed)
            tellOfEnclosure(enclosure, old.getFanStatus(), fans);
        if (auto const heat = enclosure.getTempSensorStatus(); heat == EnclosureTempSensorStatusTypeEnum::critical)
            tellOfEnclosure(enclosure, old.getTempSensorStatus(), heat);
    }

    auto const tell = [&](auto const& drive, std::optional<RilexDriveEvent> event, auto status, char const* tag) {
        if (event)
            pass.raise(driveAlert(*event, controller, drive, static_cast<uint32_t>(status),
                                  {tag, pathOf(published.drives, &PublishedDrive::diskDrive, drive)}));
    };
    auto const newDrives =
        compare(logger, name, "Physical Disk", before.drives, now.drives, [&](auto const& old, auto const& drive) {
            logDifferences(logger, "VZ Physical Disk", driveFacts, old, drive,
                           name + " Changed Physical Disk: " + nameOf(drive));
            if (auto const status = drive.getStatus(); status != old.getStatus())
                tell(drive, eventOf(old.getStatus(), status), status, "DiskDriveStatusChange");
            if (auto const wear = drive.getSSDWearStatus(); wear != old.getSSDWearStatus())
                tell(drive, eventOf(wear), wear, "DiskDriveSSDStatusChange");
        });
    for (auto const& drive : newDrives)
        tell(drive, eventOfNew(drive.getStatus()), drive.getStatus(), "DiskDriveStatusChange");

    auto const tellOfVolume = [&](auto const& old, auto const& volume) {
        if (auto const event = eventOf(volume.getStatus()); event && volume.getStatus() != old.getStatus())
            pass.raise(volumeAlert(
                *event, controller, volume, operationalStatusesOf(old.getStatus()),
                operationalStatusesOf(volume.getStatus()),
                {"StorageVolumeStateChange", pathOf(published.volumes, &PublishedVolume::storageVolume, volume)}));
    };
    auto const newVolumes =
        compare(logger, name, "Logical Disk", before.volumes, now.volumes, [&](auto const& old, auto const& volume) {
            logDifferences(logger, "VZ Logical Disk", volumeFacts, old, volume,
                           name + " Changed Logical Disk: " + nameOf(volume));
            tellOfVolume(old, volume);
        });
    for (auto const& volume : newVolumes)
        if (eventOf(volume.getStatus()) == volumeFailed) // else the controller may still make it
            tellOfVolume(whenLastSeen(published.toldEarlier->volumes, volume), volume);
}

} // namespace ZMV
