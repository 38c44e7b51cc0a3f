// Asks the firmware of the RAID controllers, and lets drives blink. Every function may be called from any thread.
#pragma once

#include "raid.h"

#include <optional>

// All that a controller tells; nothing for a request that fails.
struct bmic_records {
    std::optional<host::RaidController> controller;
    std::optional<std::vector<host::RaidDrive>> drives;
    std::optional<std::vector<host::RaidVolume>> volumes;
    std::optional<std::vector<host::RaidEnclosure>> enclosures;
    std::optional<std::vector<host::RaidLicense>> licenses;
};

// In the order in which they are found; nothing when they can't be looked for.
std::optional<std::vector<host::RaidBoard>> bmic_find_controllers();

bmic_records bmic_read(pcidev_t const& controller);

// Has these drives blink, and the controller's others stop if it can; it knows the ids from 0 to 255. False when it
// refuses to let them blink.
bool bmic_blink(pcidev_t const& controller, std::vector<int> const& driveIds, unsigned tenthsOfSeconds);
