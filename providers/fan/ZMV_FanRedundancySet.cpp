#include "ZMV_FanRedundancySet.h"

#include "fanAlerts.h"

namespace ZMV {

namespace {

using Data = FanMRARedundancyDataObject;
using Set = RedundancySet;

constexpr AlertRule alertRules[] = {
    {fanRedundancyRestored, [](Change const& c) { return c.before == Set::lost && c.now != Set::failed; }},
    {fanRedundancyRestored, [](Change const& c) { return c.before == Set::failed && c.now != Set::lost; }},
    {fanRedundancyReduced, [](Change const& c) { return c.now == Set::degraded; }},
    {fanRedundancyLost, [](Change const& c) { return c.now == Set::lost; }},
    {fanRedundancySetFailed, [](Change const& c) { return c.now == Set::failed; }},
};

Set::Group groupOf(int number, Data const& group)
{
    return {.number = number,
            .id = valueOf(group, &Data::getFanRedundancyGroupId).value_or(number),
            .minNumberNeeded = valueOf(group, &Data::getFanMinRequiredForRedundancyToRun),
            .maxNumberSupported = valueOf(group, &Data::getFanMaxSupportedForRedundancy),
            .readState = [group] { return valueAsInt(group, &Data::getFanRedundancyState); }};
}

} // namespace

ZMV_FanRedundancySet::ZMV_FanRedundancySet(Publisher const& by, int number, Data const& group)
    : RedundancySet(by, "ZMV_FanRedundancySet", groupOf(number, group),
                    {.caption = "Cooling Redundancy Set ",
                     .description = " is a collection of fault tolerant fans that provide redundant cooling."})
{
}

std::vector<int> ZMV_FanRedundancySet::eventsOf(Change const& change) const
{
    return ZMV::eventsOf(alertRules, change);
}

Alert ZMV_FanRedundancySet::alertOf(int event) const
{
    return fanAlert(event, _group.number, getPath().str());
}

} // namespace ZMV
