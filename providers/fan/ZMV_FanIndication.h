#pragma once

#include "AlertSender.h"
#include "FanMRA.h"

namespace ZMV {

class ZMV_FanIndication final : public AlertSender {
public:
    ZMV_FanIndication(Logger const& logger, std::string const& nameSpace)
        : AlertSender(logger, nameSpace, "ZMV_FanIndication", {"Fan", "fan"}, 5)
    {
    }

    // About a fan, which the alert names by its number, or about a redundancy set, which it names by the set's.
    void sendIndication(int eventId, int index, fanTypeEnum fanType, bool inRedundancyGroup,
                        std::string const& elementPath, CmpiCpp::CmpiContext const& context);
};

} // namespace ZMV
