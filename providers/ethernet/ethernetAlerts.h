#pragma once

#include "Alert.h"
#include "NetworkPort.h"

namespace ZMV {

enum EthernetEvent : int {
    portFailed = 1,
    connectivityLost = 2,
    connectivityRestored = 3,
    portActivated = 20, // this and the next one are not in the catalogue, and so only logged
    portDeactivated = 21,
    inclusionChanged = 201,
};

inline constexpr AlertClass ethernetIndication = {"ZMV_EthernetIndication", 10};

Alert ethernetAlert(int event, NetworkPort const& port, std::string const& path, Logger const& logger);

} // namespace ZMV
