#include "mpAlerts.h"

namespace ZMV {

namespace {

// Returns the variables of the SNMP trap for an event, or an empty list if the event has no trap. See
// makeMPAlert() for the meaning of `value`.
std::vector<TrapVariable> makeTrapVariables(MPEvent event, int32_t value)
{
    constexpr int flags = 8;
    switch (event) {
    case mpLoginThresholdReached: return makeTrap(9003, flags, {{"varbind3", value, ".9.2.2.14"}});
    case mpSelfTestFailed: return makeTrap(9005, flags, {{"varbind3", value, ".9.2.2.9"}});
    case mpInterfaceFailed: return makeTrap(9006, flags);
    default: return {};
    }
}

} // namespace

Alert makeMPAlert(MPEvent event, int32_t value)
{
    return {.alertClass = mpIndication, .event = event, .element = "", .trap = makeTrapVariables(event, value)};
}

} // namespace ZMV
