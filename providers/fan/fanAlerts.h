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

// These functions make the alert for a FanEvent. `path` is the path of the CIM instance that the alert is about.
Alert makeFanAlert(int event, Fan const& fan, std::string const& path);
Alert makeFanRedundancyAlert(int event, int setNumber, std::string const& path);

} // namespace ZMV
