// Asks the firmware of the RAID controllers, and lets drives blink. Every function may be called from any thread.
#pragma once

#include "raid.h"

#include <optional>

// All that a controller tells.
struct bmic_records {
    host::RaidController controller;
    std::vector<host::RaidDrive> drives;
    std::vector<host::RaidVolume> volumes;
    std::vector<host::RaidEnclosure> enclosures;
    std::optional<std::vector<host::RaidLicense>> licenses; // not every controller can tell them
};

// In the order in which they are found; nothing when they can't be looked for.
std::optional<std::vector<host::RaidBoard>> bmic_find_controllers();

// Nothing when one of the other requests fails.
std::optional<bmic_records> bmic_read(pcidev_t const& controller);

// Has these drives blink, and no others of the controller; it knows the ids from 0 to 255. False when it refuses.
bool bmic_blink(pcidev_t const& controller, std::vector<int> const& driveIds, unsigned tenthsOfSeconds);
