#include "SasHbaMRA.h"

#include "DeviceConnection.h"
#include "ZMVPhysloc.h"
#include "boxes.h"
#include "drives.h"
#include "sas.h"
#include "toValidText.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>

namespace {

uint8_t getSlotNumber(pcidev_t const& address)
{
    using ZMV::ZMVPhysloc;
    physloc_t location;
    if (ZMVPhysloc::getPCIPhysloc(address, location) != 0)
        return SasHbaRecord::slotUnknown;
    return ZMVPhysloc::getKind(location) == ZMVPhysloc::inSlot ? location.bytes[2] : 0;
}

std::string formatVersion(std::array<uint16_t, 4> const& version)
{
    auto text = std::to_string(version[0]);
    for (size_t i = 1; i < version.size(); ++i)
        text += '.' + std::to_string(version[i]);
    return text;
}

SasCondition toCondition(host::SasController::Status status)
{
    using enum host::SasController::Status;
    switch (status) {
    case good: return SasCondition::ok;
    case failed: return SasCondition::failed;
    default: return SasCondition::other;
    }
}

SasRaidLevel toRaidLevel(host::SasRaidSet const& set)
{
    using enum SasRaidLevel;
    constexpr SasRaidLevel levels[] = {other, raid0, raid1, raid01, raid5, raid15, other, other, plainVolume};
    return set.type < std::size(levels) ? levels[set.type] : other;
}

SasLogDrvStatus toLogDrvStatus(host::SasRaidSet const& set)
{
    using enum SasLogDrvStatus;
    constexpr SasLogDrvStatus statuses[] = {ok, degraded, rebuilding, failed, missing};
    return set.status < std::size(statuses) ? statuses[set.status] : other;
}

SasLogDrvRecord& findOrAddVolume(SasHbaRecord& hba, uint32_t number)
{
    auto const known = std::ranges::find(hba.logDrvList, number, &SasLogDrvRecord::logDrvNumber);
    if (known != hba.logDrvList.end())
        return *known;
    auto& volume = hba.logDrvList.emplace_back();
    volume.logDrvNumber = number;
    return volume;
}

void updateVolume(SasHbaRecord& hba, SasLogDrvRecord& volume)
{
    host::SasRaidSet set;
    bool const isRead = host::readSasRaidSet(hba.controllerIndex, volume.logDrvNumber - 1, set) == 0;
    storeReadResult(hba, volume.status, isRead ? std::optional(toLogDrvStatus(set)) : std::nullopt,
                    "logical drive " + std::to_string(volume.logDrvNumber));
    volume.logDrvStatus = volume.status.current().value_or(SasLogDrvStatus::other);
    if (!isRead)
        return;
    volume.listed = true;
    volume.raidLevel = toRaidLevel(set);
    volume.capacityMiB = set.megabytes;
    volume.osDeviceName = set.osDeviceName;
    volume.memberDrives.clear();
    volume.spareDrives.clear();
    volume.rebuildingDrive = 0;
    for (auto const& [address, spare, rebuilding] : set.drives) {
        auto& drive = findOrAddDriveAt(hba, address);
        (spare ? volume.spareDrives : volume.memberDrives).push_back(drive.phyDrvNumber);
        if (rebuilding)
            volume.rebuildingDrive = drive.phyDrvNumber;
        // Remember which drive the volume uses at this address. If the volume is not "ok", keep the drive that was
        // remembered before, because somebody may have put another drive into the slot for a test.
        auto*& member = hba.membersByAddress[address];
        if (!member || volume.logDrvStatus == SasLogDrvStatus::ok)
            member = &drive;
    }
}

void markAsRemoved(SasLogDrvRecord& volume)
{
    volume.listed = false;
    volume.logDrvStatus = SasLogDrvStatus::missing;
    volume.status.update(volume.logDrvStatus);
}

void updateVolumes(SasHbaRecord& hba)
{
    for (auto const index : hba.raidSetIndexes)
        findOrAddVolume(hba, index + 1);
    for (auto& volume : hba.logDrvList) {
        if (std::ranges::find(hba.raidSetIndexes, volume.logDrvNumber - 1) != hba.raidSetIndexes.end())
            updateVolume(hba, volume);
        else
            markAsRemoved(volume);
    }
}

// Updates driveUsage, belongedToVolume and `rebuilding` of all drives. Also marks the drives of all volumes as listed,
// even drives that have been removed.
void updateDriveUsage(SasHbaRecord& hba)
{
    for (auto& drive : hba.phyDrvList) {
        drive.driveUsage = SasDriveUsage::unassigned;
        drive.rebuilding = false;
    }
    auto const setUsage = [&](std::vector<uint32_t> const& numbers, SasDriveUsage usage) {
        for (auto const number : numbers) {
            auto& drive = hba.phyDrvList[number - 1];
            drive.driveUsage = usage;
            drive.listed = true;
        }
    };
    for (auto const& volume : hba.logDrvList) {
        if (!volume.listed)
            continue;
        setUsage(volume.memberDrives, SasDriveUsage::member);
        setUsage(volume.spareDrives, SasDriveUsage::spare);
        if (volume.logDrvStatus == SasLogDrvStatus::rebuilding && volume.rebuildingDrive != 0)
            hba.phyDrvList[volume.rebuildingDrive - 1].rebuilding = true;
    }
    for (auto& drive : hba.phyDrvList)
        if (drive.present)
            drive.belongedToVolume = drive.driveUsage != SasDriveUsage::unassigned;
}

SasCondition toCondition(SasDriveStatus status)
{
    using enum SasDriveStatus;
    switch (status) {
    case other: return SasCondition::other;
    case ok: return SasCondition::ok;
    case failurePredicted:
    case wornOut:
    case notAuthentic: return SasCondition::degraded;
    default: return SasCondition::failed;
    }
}

// Returns how a drive affects the overall condition of its adapter. A failed member of a volume is ignored, because the
// condition of the volume already includes this failure. A failed spare drive only degrades the adapter. If somebody
// pulls out a drive of a volume, the drive is ignored as soon as the volume no longer refers to it.
SasCondition getContributionToOverallCondition(SasPhyDrvRecord const& drive)
{
    constexpr auto ignored = SasCondition::other;
    auto const condition = toCondition(drive.driveStatus);
    switch (drive.driveUsage) {
    case SasDriveUsage::member: return condition == SasCondition::degraded ? condition : ignored;
    case SasDriveUsage::spare: return std::min(condition, SasCondition::degraded);
    default: return drive.belongedToVolume ? ignored : condition;
    }
}

void updateOverallCondition(SasHbaRecord& hba)
{
    auto worst = std::max(hba.controllerStatus, hba.tapeCondition);
    auto const include = [&](auto const& records, auto const& getCondition) {
        for (auto const& record : records)
            if (record.listed)
                worst = std::max(worst, getCondition(record));
    };
    include(hba.logDrvList, [](SasLogDrvRecord const& volume) { return volume.getCondition(); });
    include(hba.boxList, [](SasBoxRecord const& box) { return box.boxCondition; });
    include(hba.phyDrvList, getContributionToOverallCondition);
    hba.overallCondition = worst == SasCondition::ok && hba.hasUnreadableParts() ? SasCondition::other : worst;
}

// Updates the records of the drives, tape drives and enclosures behind the adapter. If the adapter can't list its
// devices now, uses the last list that it has returned.
void updateDevices(SasHbaRecord& hba)
{
    // If the adapter has listed its devices before, any drive that is new in the list has been plugged in since then.
    bool const areNewDrivesHotPlugged = hba.devices.lastKnown().has_value();
    std::vector<host::SasDevice> devices;
    bool const isRead = host::readSasDevices(hba.controllerIndex, devices) == 0;
    storeReadResult(hba, hba.devices, isRead ? std::optional(std::move(devices)) : std::nullopt, "the list of devices");
    if (!hba.devices.lastKnown())
        return;
    updateBoxes(hba, *hba.devices.lastKnown());
    updateDrives(hba, *hba.devices.lastKnown(), areNewDrivesHotPlugged);
    updateTapeCondition(hba, *hba.devices.lastKnown());
}

void updateController(SasHbaRecord& hba)
{
    host::SasController controller;
    bool const isRead = host::readSasController(hba.controllerIndex, controller) == 0;
    storeReadResult(hba, hba.status, isRead ? std::optional(toCondition(controller.status)) : std::nullopt,
                    "the adapter itself");
    hba.controllerStatus = hba.status.current().value_or(SasCondition::other);
    if (!isRead)
        return;
    hba.modelCode = controller.model >= 2 && controller.model <= 13 ? controller.model : 2;
    if (hba.slotNumber == SasHbaRecord::slotUnknown)
        hba.slotNumber = getSlotNumber(controller.pciAddress);
    if (!controller.serialNumber.empty())
        hba.serialNumber = ZMV::toValidText(controller.serialNumber);
    hba.firmwareVersion = formatVersion(controller.firmwareVersion);
    hba.raidSetIndexes = controller.raidSets;
}

// Returns false for a drive that is no longer listed. Its record keeps its name, but another drive may get this name.
bool needsUniqueName(SasPhyDrvRecord const& drive)
{
    return drive.listed;
}

bool needsUniqueName(SasHbaRecord const&)
{
    return true;
}

std::string getFallbackName(SasPhyDrvRecord const& drive)
{
    return drive.formatAddress();
}

std::string getFallbackName(SasHbaRecord const& hba)
{
    return "Adapter " + std::to_string(hba.controllerIndex);
}

// Gives each drive or adapter a unique name, which is normally its serial number. If several records have the same
// serial number, only the record that had this number first is named after it. The other records get a fallback name.
// When only one of these records is left, it is named after its serial number.
template <class Record>
void updateUniqueNames(std::deque<Record>& records, std::map<std::string, Record const*>& recordsNamedBySerialNumber)
{
    std::multiset<std::string> serialNumbers;
    for (auto const& record : records)
        if (needsUniqueName(record))
            serialNumbers.insert(record.serialNumber);
    for (auto& record : records) {
        if (!needsUniqueName(record))
            continue;
        auto& namedRecord = recordsNamedBySerialNumber.try_emplace(record.serialNumber, &record).first->second;
        if (serialNumbers.count(record.serialNumber) == 1)
            namedRecord = &record;
        record.name = namedRecord == &record ? record.serialNumber : getFallbackName(record);
    }
}

void updateAdapter(SasHbaRecord& hba)
{
    hba.newFailures.clear();
    updateDevices(hba);
    updateController(hba);
    updateVolumes(hba);
    updateDriveUsage(hba);
    updateUniqueNames(hba.phyDrvList, hba.drivesBySerialNumber);
    updateOverallCondition(hba);
    hba.isNew = false;
}

} // namespace

SasCondition SasLogDrvRecord::getCondition() const
{
    switch (logDrvStatus) {
    case SasLogDrvStatus::ok: return SasCondition::ok;
    case SasLogDrvStatus::degraded:
    case SasLogDrvStatus::rebuilding: return SasCondition::degraded;
    case SasLogDrvStatus::failed:
    case SasLogDrvStatus::missing: return SasCondition::failed;
    default: return SasCondition::other;
    }
}

std::string SasPhyDrvRecord::formatAddress() const
{
    char text[17];
    std::snprintf(text, sizeof text, "%016lX", sasAddress);
    return text;
}

bool SasHbaRecord::hasUnreadableParts() const
{
    return !status.current() || !devices.current() ||
           std::ranges::any_of(logDrvList, [](auto const& volume) { return !volume.status.current(); }) ||
           std::ranges::any_of(boxList, [](auto const& box) { return box.listed && !box.condition.current(); }) ||
           std::ranges::any_of(phyDrvList, [](auto const& drive) { return drive.listed && drive.port.empty(); });
}

void CreateSasLists(SasListControl& control)
{
    if (control.controllerCount.needsRetry())
        control.controllerCount.poll(host::countSasControllers);
    for (uint32_t index = 0; index < control.controllerCount.lastKnown().value_or(0); ++index) {
        bool const hasRecord =
            std::ranges::find(control.hbaList, index, &SasHbaRecord::controllerIndex) != control.hbaList.end();
        host::SasController controller;
        if (!hasRecord && host::readSasController(index, controller) != ENODEV)
            control.hbaList.emplace_back().controllerIndex = index;
    }
}

void UpdateSasData(SasListControl& control)
{
    for (auto& hba : control.hbaList)
        updateAdapter(hba);
    updateUniqueNames(control.hbaList, control.hbasBySerialNumber);
}
