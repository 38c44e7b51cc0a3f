#pragma once

#include "Alert.h"
#include "Fan.h"

namespace ZMV {

enum FanEvent : int {
    fanRemoved = 1,
    fanInserted = 2,
    fanFailed = 3,
    fanRepaired = 4,
    fanRedundancyReduced = 5,
    fanRedundancyLost = 6,
    fanRedundancyRestored = 8,
    fanDegraded = 9,
    fanRedundancySetFailed = 10,
};

inline constexpr AlertClass fanIndication = {"ZMV_FanIndication", 5};

Alert fanAlert(int event, Fan const& fan, std::string const& path);
// About a redundancy set, which the alert names by its number.
Alert fanAlert(int event, int set, std::string const& path);

} // namespace ZMV
