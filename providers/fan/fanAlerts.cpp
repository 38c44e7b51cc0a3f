#include "fanAlerts.h"

#include <algorithm>

namespace ZMV {

namespace {

// The kind of a fan determines which SNMP trap is sent for its failure or repair, if any.
enum class FanKind {
    redundant, // belongs to a redundancy group
    processor, // doesn't belong to a redundancy group, and cools a processor
    other
};

constexpr auto allFanKinds = {FanKind::redundant, FanKind::processor, FanKind::other};
constexpr auto redundant = {FanKind::redundant};
constexpr auto processor = {FanKind::processor};
constexpr auto other = {FanKind::other};

// The additional variables of a trap. Every trap also contains the trap number, the flags and the host name.
enum class Variables { none, chassis, chassisAndFan, thermalChassis };

// A row of the table `traps`: the SNMP trap for an event of a fan whose kind is one of fanKinds. Rows for events of a
// redundancy set contain all kinds. If no row matches, the event has no trap.
struct Trap {
    int event;
    std::initializer_list<FanKind> fanKinds;
    int number;
    int flags;
    Variables variables;
};

constexpr Trap traps[] = {
    {fanRemoved, allFanKinds, 6039, 12, Variables::chassisAndFan},
    {fanInserted, allFanKinds, 6038, 8, Variables::chassisAndFan},
    {fanFailed, redundant, 6036, 16, Variables::chassisAndFan},
    {fanFailed, processor, 6023, 16, Variables::thermalChassis},
    {fanFailed, other, 6020, 16, Variables::thermalChassis},
    {fanRepaired, processor, 6024, 8, Variables::none},
    {fanRepaired, other, 6022, 8, Variables::none},
    {fanRedundancyLost, allFanKinds, 6037, 12, Variables::chassis},
    {fanRedundancySetFailed, allFanKinds, 6037, 12, Variables::chassis},
};

// Returns the variables of the SNMP trap for an event, or an empty list if the event has no trap. `number` is the
// number of the fan or of the redundancy set.
std::vector<TrapVariable> makeTrapVariables(int event, FanKind fanKind, int number)
{
    auto const* const trap = std::ranges::find_if(traps, [&](Trap const& candidate) {
        return candidate.event == event && std::ranges::find(candidate.fanKinds, fanKind) != candidate.fanKinds.end();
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

Alert makeFanAlert(int event, Fan const& fan, std::string const& path)
{
    auto const fanKind = fan.attributes.redundancyGroup ? FanKind::redundant
                         : fan.isProcessorFan()         ? FanKind::processor
                                                        : FanKind::other;
    return {.alertClass = fanIndication,
            .event = event,
            .suffix = std::to_string(fan.attributes.number),
            .element = path,
            .trap = makeTrapVariables(event, fanKind, fan.attributes.number)};
}

Alert makeFanRedundancyAlert(int event, int setNumber, std::string const& path)
{
    return {.alertClass = fanIndication,
            .event = event,
            .suffix = std::to_string(setNumber),
            .element = path,
            .trap = makeTrapVariables(event, FanKind::redundant, setNumber)};
}

} // namespace ZMV
