#pragma once

#include "Alert.h"
#include "NetworkPort.h"

namespace ZMV {

enum EthernetEvent : int {
    portFailed = 1,
    connectivityLost = 2,
    connectivityRestored = 3,
    portActivated = 20,   // not in the catalogue of alerts, therefore only logged
    portDeactivated = 21, // not in the catalogue of alerts, therefore only logged
    inclusionChanged = 201,
};

inline constexpr AlertClass ethernetIndication = {"ZMV_EthernetIndication", 10};

Alert makeEthernetAlert(int event, NetworkPort const& port, std::string const& path, Logger const& logger);

} // namespace ZMV
