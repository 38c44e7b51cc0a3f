#include "SasHbaMRA.h"

#include "ZMVPhysloc.h"
#include "boxes.h"
#include "drives.h"
#include "questions.h"
#include "sas.h"
#include "validText.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>

namespace {

uint8_t slotOf(pcidev_t const& address)
{
    using ZMV::ZMVPhysloc;
    physloc_t location;
    if (ZMVPhysloc::getPCIPhysloc(address, location) != 0)
        return SasHbaRecord::slotUnknown;
    return ZMVPhysloc::kindOf(location) == ZMVPhysloc::inSlot ? location.bytes[2] : 0;
}

std::string versionText(std::array<uint16_t, 4> const& version)
{
    auto text = std::to_string(version[0]);
    for (size_t i = 1; i < version.size(); ++i)
        text += '.' + std::to_string(version[i]);
    return text;
}

SasCondition conditionOf(host::SasController::Status status)
{
    using enum host::SasController::Status;
    switch (status) {
    case good: return SasCondition::ok;
    case failed: return SasCondition::failed;
    default: return SasCondition::other;
    }
}

SasRaidLevel raidLevelOf(host::SasRaidSet const& set)
{
    using enum SasRaidLevel;
    constexpr SasRaidLevel levels[] = {other, raid0, raid1, raid01, raid5, raid15, other, other, plainVolume};
    return set.type < std::size(levels) ? levels[set.type] : other;
}

SasLogDrvStatus statusOf(host::SasRaidSet const& set)
{
    using enum SasLogDrvStatus;
    constexpr SasLogDrvStatus statuses[] = {ok, degraded, rebuilding, failed, missing};
    return set.status < std::size(statuses) ? statuses[set.status] : other;
}

SasLogDrvRecord& logicalDrive(SasHbaRecord& hba, uint32_t number)
{
    auto const known = std::ranges::find(hba.logDrvList, number, &SasLogDrvRecord::logDrvNumber);
    if (known != hba.logDrvList.end())
        return *known;
    auto& volume = hba.logDrvList.emplace_back();
    volume.logDrvNumber = number;
    return volume;
}

void updateLogicalDrive(SasHbaRecord& hba, SasLogDrvRecord& volume)
{
    host::SasRaidSet set;
    bool const isRead = host::readSasRaidSet(hba.controllerIndex, volume.logDrvNumber - 1, set) == 0;
    take(hba, volume.status, isRead ? std::optional(statusOf(set)) : std::nullopt,
         "logical drive " + std::to_string(volume.logDrvNumber));
    volume.logDrvStatus = volume.status.now().value_or(SasLogDrvStatus::other);
    if (!isRead)
        return;
    volume.listed = true;
    volume.raidLevel = raidLevelOf(set);
    volume.capacityMiB = set.megabytes;
    volume.osDeviceName = set.osDeviceName;
    volume.memberDrives.clear();
    volume.spareDrives.clear();
    volume.rebuildingDrive = 0;
    for (auto const& [address, spare, rebuilding] : set.drives) {
        auto& drive = driveAt(hba, address);
        (spare ? volume.spareDrives : volume.memberDrives).push_back(drive.phyDrvNumber);
        if (rebuilding)
            volume.rebuildingDrive = drive.phyDrvNumber;
        auto*& member = hba.membersByAddress[address];
        if (!member || volume.logDrvStatus == SasLogDrvStatus::ok) // else it may only be tried there
            member = &drive;
    }
}

void markAsGone(SasLogDrvRecord& volume)
{
    volume.listed = false;
    volume.logDrvStatus = SasLogDrvStatus::missing;
    volume.status.take(volume.logDrvStatus);
}

void updateLogicalDrives(SasHbaRecord& hba)
{
    for (auto const index : hba.raidSets)
        logicalDrive(hba, index + 1);
    for (auto& volume : hba.logDrvList) {
        if (std::ranges::find(hba.raidSets, volume.logDrvNumber - 1) != hba.raidSets.end())
            updateLogicalDrive(hba, volume);
        else
            markAsGone(volume);
    }
}

// What the volumes make of the drives. One that a volume counts on is listed though it may have gone.
void updateUsage(SasHbaRecord& hba)
{
    for (auto& drive : hba.phyDrvList) {
        drive.driveUsage = SasDriveUsage::unassigned;
        drive.rebuilding = false;
    }
    auto const use = [&](std::vector<uint32_t> const& numbers, SasDriveUsage usage) {
        for (auto const number : numbers) {
            auto& drive = hba.phyDrvList[number - 1];
            drive.driveUsage = usage;
            drive.listed = true;
        }
    };
    for (auto const& volume : hba.logDrvList) {
        if (!volume.listed)
            continue;
        use(volume.memberDrives, SasDriveUsage::member);
        use(volume.spareDrives, SasDriveUsage::spare);
        if (volume.logDrvStatus == SasLogDrvStatus::rebuilding && volume.rebuildingDrive != 0)
            hba.phyDrvList[volume.rebuildingDrive - 1].rebuilding = true;
    }
}

SasCondition conditionOf(SasDriveStatus status)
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

// How much a drive counts in the condition of its adapter: a volume's member, once it has failed, through the volume.
SasCondition shareOf(SasPhyDrvRecord const& drive)
{
    auto const condition = conditionOf(drive.driveStatus);
    switch (drive.driveUsage) {
    case SasDriveUsage::member: return condition == SasCondition::degraded ? condition : SasCondition::other;
    case SasDriveUsage::spare: return std::min(condition, SasCondition::degraded);
    default: return condition;
    }
}

void updateOverallCondition(SasHbaRecord& hba)
{
    auto worst = std::max(hba.controllerStatus, hba.tapeCondition);
    auto const count = [&](auto const& records, auto const& conditionOfRecord) {
        for (auto const& record : records)
            if (record.listed)
                worst = std::max(worst, conditionOfRecord(record));
    };
    count(hba.logDrvList, [](SasLogDrvRecord const& volume) { return volume.condition(); });
    count(hba.boxList, [](SasBoxRecord const& box) { return box.boxCondition; });
    count(hba.phyDrvList, shareOf);
    hba.overallCondition = worst == SasCondition::ok && hba.isSilent() ? SasCondition::other : worst;
}

// While the adapter can't list its devices, those of its last list are asked.
void updateDevices(SasHbaRecord& hba)
{
    bool const atWork = hba.devices.last().has_value();
    std::vector<host::SasDevice> devices;
    bool const isRead = host::readSasDevices(hba.controllerIndex, devices) == 0;
    take(hba, hba.devices, isRead ? std::optional(std::move(devices)) : std::nullopt, "the list of devices");
    if (!hba.devices.last())
        return;
    updateBoxes(hba, *hba.devices.last());
    updateDrives(hba, *hba.devices.last(), atWork);
    updateTapes(hba, *hba.devices.last());
}

void updateController(SasHbaRecord& hba)
{
    host::SasController controller;
    bool const isRead = host::readSasController(hba.controllerIndex, controller) == 0;
    take(hba, hba.status, isRead ? std::optional(conditionOf(controller.status)) : std::nullopt, "the adapter itself");
    hba.controllerStatus = hba.status.now().value_or(SasCondition::other);
    if (!isRead)
        return;
    hba.modelCode = controller.model >= 2 && controller.model <= 13 ? controller.model : 2;
    if (hba.slotNumber == SasHbaRecord::slotUnknown)
        hba.slotNumber = slotOf(controller.pciAddress);
    if (!controller.serialNumber.empty())
        hba.serialNumber = ZMV::validText(controller.serialNumber);
    hba.firmwareVersion = versionText(controller.firmwareVersion);
    hba.raidSets = controller.raidSets;
}

bool isListed(SasPhyDrvRecord const& drive)
{
    return drive.listed;
}

bool isListed(SasHbaRecord const&)
{
    return true;
}

std::string placeOf(SasPhyDrvRecord const& drive)
{
    return drive.addressText();
}

std::string placeOf(SasHbaRecord const& hba)
{
    return "Adapter " + std::to_string(hba.controllerIndex);
}

// Gives each a name that it keeps while it stays. Who has told a serial number first goes by it, until another one is
// alone in telling it.
template <class Record>
void giveNames(std::deque<Record>& records, std::map<std::string, Record const*>& byNumber)
{
    std::multiset<std::string> told;
    for (auto const& record : records)
        if (isListed(record))
            told.insert(record.serialNumber);
    for (auto& record : records) {
        if (!isListed(record))
            continue;
        auto& known = byNumber.try_emplace(record.serialNumber, &record).first->second;
        if (told.count(record.serialNumber) == 1)
            known = &record;
        record.name = known == &record ? record.serialNumber : placeOf(record);
    }
}

void update(SasHbaRecord& hba)
{
    hba.newFailures.clear();
    updateDevices(hba);
    updateController(hba);
    updateLogicalDrives(hba);
    updateUsage(hba);
    giveNames(hba.phyDrvList, hba.drivesByNumber);
    updateOverallCondition(hba);
    hba.isNew = false;
}

} // namespace

SasCondition SasLogDrvRecord::condition() const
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

std::string SasPhyDrvRecord::addressText() const
{
    char text[17];
    std::snprintf(text, sizeof text, "%016lX", sasAddress);
    return text;
}

bool SasHbaRecord::isSilent() const
{
    return !status.now() || !devices.now() ||
           std::ranges::any_of(logDrvList, [](auto const& volume) { return !volume.status.now(); }) ||
           std::ranges::any_of(boxList, [](auto const& box) { return box.listed && !box.condition.now(); }) ||
           std::ranges::any_of(phyDrvList, [](auto const& drive) { return drive.listed && drive.port.empty(); });
}

void CreateSasLists(SasListControl& control)
{
    if (control.controllers.isOpen())
        control.controllers.ask(host::countSasControllers);
    for (uint32_t index = 0; index < control.controllers.last().value_or(0); ++index) {
        auto const isListed =
            std::ranges::find(control.hbaList, index, &SasHbaRecord::controllerIndex) != control.hbaList.end();
        host::SasController facts;
        if (!isListed && host::readSasController(index, facts) != ENODEV)
            control.hbaList.emplace_back().controllerIndex = index;
    }
}

void UpdateSasData(SasListControl& control)
{
    for (auto& hba : control.hbaList)
        update(hba);
    giveNames(control.hbaList, control.hbasByNumber);
}
