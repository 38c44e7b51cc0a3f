// Sends commands to the firmware of RAID controllers. All functions are thread-safe.
#pragma once

#include "raid.h"

#include <optional>

// All data of a RAID controller. A member is std::nullopt if it couldn't be read.
struct bmic_records {
    std::optional<host::RaidController> controller;
    std::optional<std::vector<host::RaidDrive>> drives;
    std::optional<std::vector<host::RaidVolume>> volumes;
    std::optional<std::vector<host::RaidEnclosure>> enclosures;
    std::optional<std::vector<host::RaidLicense>> licenses;
};

// Returns all RAID controllers of the server, or std::nullopt if the search fails.
std::optional<std::vector<host::RaidBoard>> bmic_find_controllers();

bmic_records bmic_read_records(pcidev_t const& controller);

// Makes the lights of the given drives blink, so that an administrator can find the drives in the server. Before this,
// tries to stop all lights of the controller that are already blinking. Ignores drive IDs outside 0 to 255. Returns
// false if the controller rejects the command that starts the blinking.
bool bmic_set_blinking_drives(pcidev_t const& controller, std::vector<int> const& driveIds, unsigned tenthsOfSeconds);
