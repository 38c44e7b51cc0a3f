/*
 * Wraps the firmware's record of a volume. It identifies the volume, connects it with its physical
 * drives through the drive ids in the record, and translates status and tolerance codes into
 * texts.
 */
#include "RilexLogicalDisk.h"

#include "codeTexts.h"
#include "toValidText.h"

RilexLogicalDisk::RilexLogicalDisk(host::RaidVolume const& record) : _record(record)
{
    for (auto* const text : {&_record.serialNumber, &_record.driveLabel, &_record.osName})
        *text = ZMV::toValidText(*text);
}

RilexIdentity RilexLogicalDisk::getIdentity() const
{
    return {_record.serialNumber, _record.serialNumber.empty() ? std::to_string(_record.logicalVolumeNumber) : ""};
}

RilexLogicalDisk RilexLogicalDisk::copyWithUnknownStatus() const
{
    // Only the status is reset. Other values, such as the percentage and the drive ids, stay as
    // they were last read.
    auto volume = *this;
    volume._record.status = static_cast<uint32_t>(RilexLogicalDiskStatusEnum::unknown);
    return volume;
}

int RilexLogicalDisk::getReplacedDiskID(int spareId) const
{
    auto const spare = std::ranges::find(_record.spares, spareId, &host::RaidSpare::drive);
    // An id that isn't among the volume's spares also gives -1, so the result doesn't tell the two
    // cases apart.
    return spare == _record.spares.end() ? -1 : spare->replacedDrive;
}

std::vector<RilexPhysicalDisk>
RilexLogicalDisk::logicalToAllPhysicals(std::vector<RilexPhysicalDisk> const& drives) const
{
    std::vector<RilexPhysicalDisk> members;
    auto const addDrive = [&](int32_t id) {
        auto const drive = std::ranges::find(drives, id, &RilexPhysicalDisk::getId);
        // Ids without a matching drive in the list are skipped, so the result can be shorter than
        // the volume's own lists of ids.
        if (drive != drives.end())
            members.push_back(*drive);
    };
    // The result follows the order of the ids in the record, not the order of `drives`, and holds
    // copies of the drives.
    std::ranges::for_each(_record.data, addDrive);
    std::ranges::for_each(_record.spares, addDrive, &host::RaidSpare::drive);
    return members;
}

std::string RilexLogicalDisk::statusToStr(RilexLogicalDiskStatusEnum status)
{
    // The position of each text is its code minus 0x8000. For example, 0x8009 (`recovering`)
    // belongs to index 9, "Currently Recovering".
    constexpr char const* conditions[] = {
        "Bad Drive Connection", "Currently Expanding",  "Overheating",           "Was Overheating",
        "Interim Recovery",     "Not Configured",       "Not Yet Available",     "Queued for Expansion",
        "Ready for Recovery",   "Currently Recovering", "Wrong Device Replaced", "Erase in Progress",
        "Erase Completed",      "Path In Error",        "SCSI ID Conflict",      "Ejected",
    };
    constexpr auto firstCondition = static_cast<uint32_t>(RilexLogicalDiskStatusEnum::badDriveConnection);
    // The codes have a wide gap between 4 and 0x8000, so each range has its own list. Codes 3 and
    // 4 share the text "Failed", which hides whether the volume failed on all paths.
    if (status < RilexLogicalDiskStatusEnum::badDriveConnection)
        return getCodeText({"Unknown", "Other", "Ok", "Failed", "Failed"}, status, "illegal value");
    return getCodeText(conditions, status, "illegal value", firstCondition);
}

std::string RilexLogicalDisk::toleranceToStr(RilexLogicalToleranceEnum tolerance)
{
    return getCodeText({"Unknown", "RAID 0", "RAID 1", "RAID 1 + 0", "RAID 4", "RAID 5", "RAID 5 + 1", "RAID 6",
                        "RAID 50", "RAID 60", "RAID 1 WQX", "RAID 10 WQX", "RAID RAM", "No RAID"},
                       tolerance, "illegal tolerance value");
}
