/*
 * Sends an alert for an event of a fan or redundancy set, together with the matching SNMP trap.
 * trapOf() chooses the trap from the event, the fan's type and its membership in a group, and
 * sendIndication() adds the device number and the element's path.
 */
#include "ZMV_FanIndication.h"

namespace ZMV {

namespace {

// Fans without a group have traps of their own; some events have none.
std::vector<TrapVariable> trapOf(int eventId, int index, fanTypeEnum fanType, bool inRedundancyGroup)
{
    // The index ends the object identifiers: for fan 3, the chassis variable gets
    // ".6.2.6.7.1.1.0.3".
    auto const suffix = std::to_string(index);
    TrapVariable const chassis = {"tlvHeFltTolFanChassis", 0, ".6.2.6.7.1.1.0." + suffix};
    TrapVariable const fan = {"tlvHeFltTolFanIndex", index, ".6.2.6.7.1.2.0." + suffix};
    TrapVariable const thermalChassis = {"tlvHeFltTolFanChassis", 1, ".6.2.6.2"};
    bool const ofProcessor = fanType == fanTypeEnum::processor;

    switch (eventId) {
    case 1: return makeTrap(6039, 12, {chassis, fan});
    case 2: return makeTrap(6038, 8, {chassis, fan});
    case 3:
        // A failed fan in a group causes trap 6036. Without a group, it is 6023 for a processor
        // fan and 6020 for others.
        return inRedundancyGroup ? makeTrap(6036, 16, {chassis, fan})
                                 : makeTrap(ofProcessor ? 6023 : 6020, 16, {thermalChassis});
    case 4: return inRedundancyGroup ? std::vector<TrapVariable>() : makeTrap(ofProcessor ? 6024 : 6022, 8);
    // Both events concern a set, so the trap has no fan variable.
    case 6:
    case 10: return makeTrap(6037, 12, {chassis});
    default: return {};
    }
}

} // namespace

void ZMV_FanIndication::sendIndication(int eventId, int index, fanTypeEnum fanType, bool inRedundancyGroup,
                                       std::string const& elementPath, CmpiCpp::CmpiContext const& context)
{
    send(context, {.event = eventId,
                   .device = std::to_string(index),
                   .element = elementPath,
                   .trap = trapOf(eventId, index, fanType, inRedundancyGroup)});
}

} // namespace ZMV
