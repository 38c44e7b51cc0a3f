#pragma once

#include "Alert.h"
#include "PowerSupply.h"

namespace ZMV {

enum PowerSupplyEvent : int {
    supplyRemoved = 1,
    supplyInserted = 2,
    supplyFailed = 3,
    supplyRepaired = 4,
    powerRedundancyReduced = 5,
    powerRedundancyLost = 6,
    powerRedundancyRestored = 8,
    supplyInputLost = 9,
    supplyDegraded = 20,
    powerRedundancySetFailed = 21,
    inclusionChanged = 201,
};

inline constexpr AlertClass powerSupplyIndication = {"ZMV_PowerSupplyIndication", 12};

Alert powerAlert(int event, PowerSupply const& supply, std::string const& path);
// About a redundancy set, which the alert names by its number.
Alert powerAlert(int event, int set, std::string const& path);
// Clients have changed which supplies count.
Alert powerPolicyAlert(std::string const& collectionPath);

} // namespace ZMV
