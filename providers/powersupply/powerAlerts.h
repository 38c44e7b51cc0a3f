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

// These functions make the alert about a PowerSupplyEvent. `path` is the path of the affected CIM instance.
Alert makePowerSupplyAlert(int event, PowerSupply const& supply, std::string const& path);
Alert makePowerRedundancyAlert(int event, int setNumber, std::string const& path);
// Makes the alert that clients have excluded or included a power supply.
Alert makeInclusionChangedAlert(std::string const& collectionPath);

} // namespace ZMV
