/*
 * Defines the numbers of the fan events and the sender for the alerts about them.
 */
#pragma once

#include "AlertSender.h"
#include "Fan.h"

namespace ZMV {

// trapOf() in ZMV_FanIndication.cpp uses these values as plain numbers, so a value changed here
// must be changed there too.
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

class ZMV_FanIndication final : public AlertSender {
public:
    explicit ZMV_FanIndication(Publisher const& by) : AlertSender(by, "ZMV_FanIndication", 5) {}

    // The alert names the fan by its number.
    void sendIndication(int event, Fan const& fan, std::string const& path, CmpiCpp::CmpiContext const& context);
    // About a redundancy set, which the alert names by its number.
    void sendIndication(int event, int set, std::string const& path, CmpiCpp::CmpiContext const& context);
};

} // namespace ZMV
