#include "jqbmic.h"

std::optional<std::vector<host::RaidBoard>> bmic_find_controllers()
{
    std::vector<host::RaidBoard> boards;
    return host::findRaidControllers(boards) == 0 ? std::optional(boards) : std::nullopt;
}

std::optional<bmic_records> bmic_read(pcidev_t const& controller)
{
    bmic_records records;
    bool const complete = host::readRaidController(controller, records.controller) == 0 &&
                          host::readRaidDrives(controller, records.drives) == 0 &&
                          host::readRaidVolumes(controller, records.volumes) == 0 &&
                          host::readRaidEnclosures(controller, records.enclosures) == 0;
    if (host::readRaidLicenses(controller, records.licenses.emplace()) != 0)
        records.licenses.reset();
    return complete ? std::optional(std::move(records)) : std::nullopt;
}

bool bmic_blink(pcidev_t const& controller, std::vector<int> const& driveIds, unsigned tenthsOfSeconds)
{
    host::RaidDriveMap drives;
    for (auto const id : driveIds)
        if (id >= 0 && static_cast<size_t>(id) < drives.size())
            drives.set(id);
    return host::stopRaidBlinking(controller) == 0 && host::startRaidBlinking(controller, drives, tenthsOfSeconds) == 0;
}
