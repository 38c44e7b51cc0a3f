#include "mpAlerts.h"

namespace ZMV {

namespace {

std::vector<TrapVariable> trapOf(MPEvent event, int32_t value)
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

Alert mpAlert(MPEvent event, int32_t value)
{
    return {.alertClass = mpIndication, .event = event, .element = "", .trap = trapOf(event, value)};
}

} // namespace ZMV
