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
    excludedSuppliesChanged = 201,
};

inline constexpr AlertClass powerSupplyIndication = {"ZMV_PowerSupplyIndication", 12};

// These functions make the alert for a PowerSupplyEvent. `path` is the path of the CIM instance that the alert is
// about.
Alert makePowerSupplyAlert(int event, PowerSupply const& supply, std::string const& path);
Alert makePowerRedundancyAlert(int event, int setNumber, std::string const& path);
// Makes the alert which reports that a client has excluded a power supply from the status of the collection, or
// included it again.
Alert makeExcludedSuppliesChangedAlert(std::string const& collectionPath);

} // namespace ZMV
