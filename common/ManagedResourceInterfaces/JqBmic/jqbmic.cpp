#include "jqbmic.h"

namespace {

template <class Record>
std::optional<Record> ask(int (*request)(pcidev_t const&, Record&), pcidev_t const& controller)
{
    Record record;
    return request(controller, record) == 0 ? std::optional(std::move(record)) : std::nullopt;
}

} // namespace

std::optional<std::vector<host::RaidBoard>> bmic_find_controllers()
{
    std::vector<host::RaidBoard> boards;
    return host::findRaidControllers(boards) == 0 ? std::optional(boards) : std::nullopt;
}

bmic_records bmic_read(pcidev_t const& controller)
{
    return {ask(host::readRaidController, controller), ask(host::readRaidDrives, controller),
            ask(host::readRaidVolumes, controller), ask(host::readRaidEnclosures, controller),
            ask(host::readRaidLicenses, controller)};
}

bool bmic_blink(pcidev_t const& controller, std::vector<int> const& driveIds, unsigned tenthsOfSeconds)
{
    host::RaidDriveMap drives;
    for (auto const id : driveIds)
        if (id >= 0 && static_cast<size_t>(id) < drives.size())
            drives.set(id);
    host::stopRaidBlinking(controller);
    return host::startRaidBlinking(controller, drives, tenthsOfSeconds) == 0;
}
