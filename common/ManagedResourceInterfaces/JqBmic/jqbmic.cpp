/*
 * Wraps the RAID functions of the host, turning their status codes into optional values or a bool,
 * where status 0 means success.
 */
#include "jqbmic.h"

namespace {

template <class Record>
std::optional<Record> readRecord(int (*readFunction)(pcidev_t const&, Record&), pcidev_t const& controller)
{
    Record record;
    return readFunction(controller, record) == 0 ? std::optional(std::move(record)) : std::nullopt;
}

} // namespace

std::optional<std::vector<host::RaidBoard>> bmic_find_controllers()
{
    std::vector<host::RaidBoard> boards;
    return host::findRaidControllers(boards) == 0 ? std::optional(boards) : std::nullopt;
}

bmic_records bmic_read_records(pcidev_t const& controller)
{
    // Each record is read independently, so a failure leaves only its own field empty.
    return {readRecord(host::readRaidController, controller), readRecord(host::readRaidDrives, controller),
            readRecord(host::readRaidVolumes, controller), readRecord(host::readRaidEnclosures, controller),
            readRecord(host::readRaidLicenses, controller)};
}

bool bmic_set_blinking_drives(pcidev_t const& controller, std::vector<int> const& driveIds, unsigned tenthsOfSeconds)
{
    host::RaidDriveSet drives;
    // IDs outside the set are skipped without an error.
    for (auto const id : driveIds)
        if (id >= 0 && static_cast<size_t>(id) < drives.size())
            drives.set(id);
    // The result is ignored, so only the start of the new blinking decides what the function
    // returns.
    host::stopRaidBlinking(controller);
    return host::startRaidBlinking(controller, drives, tenthsOfSeconds) == 0;
}
