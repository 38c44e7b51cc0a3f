#include "fanAlerts.h"

#include <algorithm>

namespace ZMV {

namespace {

// Whether a fan belongs to a redundancy group; if not, what it cools.
enum class Kind { grouped, processor, other };

constexpr auto all = {Kind::grouped, Kind::processor, Kind::other};
constexpr auto grouped = {Kind::grouped};
constexpr auto processor = {Kind::processor};
constexpr auto other = {Kind::other};

enum class Variables { none, chassis, chassisAndFan, thermalChassis };

// The other events have none.
struct Trap {
    int event;
    std::initializer_list<Kind> kinds;
    int number;
    int flags;
    Variables variables;
};

constexpr Trap traps[] = {
    {fanRemoved, all, 6039, 12, Variables::chassisAndFan},
    {fanInserted, all, 6038, 8, Variables::chassisAndFan},
    {fanFailed, grouped, 6036, 16, Variables::chassisAndFan},
    {fanFailed, processor, 6023, 16, Variables::thermalChassis},
    {fanFailed, other, 6020, 16, Variables::thermalChassis},
    {fanRepaired, processor, 6024, 8, Variables::none},
    {fanRepaired, other, 6022, 8, Variables::none},
    {fanRedundancyLost, all, 6037, 12, Variables::chassis},
    {fanRedundancySetFailed, all, 6037, 12, Variables::chassis},
};

std::vector<TrapVariable> trapOf(int event, Kind kind, int number)
{
    auto const* const trap = std::ranges::find_if(traps, [&](Trap const& candidate) {
        return candidate.event == event && std::ranges::find(candidate.kinds, kind) != candidate.kinds.end();
    });
    if (trap == std::end(traps))
        return {};

    auto const suffix = std::to_string(number);
    TrapVariable const chassis = {"tlvHeFltTolFanChassis", 0, ".6.2.6.7.1.1.0." + suffix};
    TrapVariable const fan = {"tlvHeFltTolFanIndex", number, ".6.2.6.7.1.2.0." + suffix};
    switch (trap->variables) {
    case Variables::chassis: return makeTrap(trap->number, trap->flags, {chassis});
    case Variables::chassisAndFan: return makeTrap(trap->number, trap->flags, {chassis, fan});
    case Variables::thermalChassis:
        return makeTrap(trap->number, trap->flags, {{"tlvHeFltTolFanChassis", 1, ".6.2.6.2"}});
    default: return makeTrap(trap->number, trap->flags);
    }
}

} // namespace

Alert fanAlert(int event, Fan const& fan, std::string const& path)
{
    auto const kind = fan.attributes.redundancyGroup ? Kind::grouped
                      : fan.coolsProcessor()         ? Kind::processor
                                                     : Kind::other;
    return {.alertClass = fanIndication,
            .event = event,
            .suffix = std::to_string(fan.attributes.number),
            .element = path,
            .trap = trapOf(event, kind, fan.attributes.number)};
}

Alert fanAlert(int event, int set, std::string const& path)
{
    return {.alertClass = fanIndication,
            .event = event,
            .suffix = std::to_string(set),
            .element = path,
            .trap = trapOf(event, Kind::grouped, set)};
}

} // namespace ZMV
