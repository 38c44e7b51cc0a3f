#pragma once

#include "AlertSender.h"
#include "PowerSupplyMRA.h"

namespace ZMV {

class ZMV_PowerSupplyIndication final : public AlertSender {
public:
    ZMV_PowerSupplyIndication(Logger const& logger, std::string const& nameSpace)
        : AlertSender(logger, nameSpace, "ZMV_PowerSupplyIndication", {"PowerSupply", "power supply"}, 12)
    {
    }

    // About a supply, which the alert names by its number; or, without one, about a redundancy set and by the set's.
    void sendIndication(int eventId, int index, std::string const& elementPath, CmpiCpp::CmpiContext const& context,
                        PowerSupplyMRADataObject const* supply);
    // Clients have changed which supplies count.
    void sendPolicyChanged(std::string const& collectionPath, CmpiCpp::CmpiContext const& context);

private:
    std::vector<TrapVariable> trapOf(int eventId, int index, PowerSupplyMRADataObject const* supply);
};

} // namespace ZMV
