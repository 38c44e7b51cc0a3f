// What the alerts of a pass tell: the difference of two states of a controller.
#pragma once

#include "rilexAlerts.h"

#include <functional>

namespace ZMV {

// The paths of what is published of a controller.
struct RilexPaths {
    std::string controller;
    std::function<std::string(RilexEnclosure const&)> enclosureProcessor;
    std::function<std::string(RilexLogicalDisk const&)> volume;
    std::function<std::string(RilexPhysicalDisk const&)> drive;
};

// Of what is told for the first time: what is not well already.
std::vector<Alert> alertsAtStart(int controllerIndex, RilexState const& before, RilexState const& now,
                                 RilexPaths const& paths);

// What is different now, of devices that are in both states, if only as another one in the same place; each difference
// is logged. Battery and cache are told even while alerts are disabled. The paths are those of the new state.
std::vector<Alert> alertsOfChanges(int controllerIndex, RilexState const& before, RilexState const& now,
                                   RilexPaths const& paths, bool indicationsEnabled, Logger const& logger);

} // namespace ZMV
