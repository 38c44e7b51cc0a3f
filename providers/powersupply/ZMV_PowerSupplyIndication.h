#pragma once

#include "AlertSender.h"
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

class ZMV_PowerSupplyIndication final : public AlertSender {
public:
    explicit ZMV_PowerSupplyIndication(Publisher const& by) : AlertSender(by, "ZMV_PowerSupplyIndication", 12) {}

    void sendIndication(int event, PowerSupply const& supply, std::string const& path,
                        CmpiCpp::CmpiContext const& context);
    // About a redundancy set, which the alert names by its number.
    void sendIndication(int event, int set, std::string const& path, CmpiCpp::CmpiContext const& context);
    // Clients have changed which supplies count.
    void sendPolicyChanged(std::string const& collectionPath, CmpiCpp::CmpiContext const& context);

private:
    void send(int event, int number, PowerSupply const* supply, std::string const& path,
              CmpiCpp::CmpiContext const& context);
    std::vector<TrapVariable> trapOf(int event, int number, PowerSupply const* supply) const;
};

} // namespace ZMV
