#include "ZMV_FanRedundancySet.h"

#include "fanAlerts.h"

namespace ZMV {

namespace {

using Data = FanMRARedundancyDataObject;
using Set = RedundancySet;

constexpr AlertRule alertRules[] = {
    {fanRedundancyRestored, [](Change const& c) { return c.previous == Set::lost && c.current != Set::failed; }},
    {fanRedundancyRestored, [](Change const& c) { return c.previous == Set::failed && c.current != Set::lost; }},
    {fanRedundancyReduced, [](Change const& c) { return c.current == Set::degraded; }},
    {fanRedundancyLost, [](Change const& c) { return c.current == Set::lost; }},
    {fanRedundancySetFailed, [](Change const& c) { return c.current == Set::failed; }},
};

Set::Group groupOf(int number, Data const& group)
{
    return {.number = number,
            .id = getValue(group, &Data::getFanRedundancyGroupId).value_or(number),
            .minNumberNeeded = getValue(group, &Data::getFanMinRequiredForRedundancyToRun),
            .maxNumberSupported = getValue(group, &Data::getFanMaxSupportedForRedundancy),
            .readState = [group] { return getValueAsInt(group, &Data::getFanRedundancyState); }};
}

} // namespace

ZMV_FanRedundancySet::ZMV_FanRedundancySet(Publisher const& publisher, int number, Data const& group)
    : RedundancySet(publisher, "ZMV_FanRedundancySet", groupOf(number, group),
                    {.caption = "Cooling Redundancy Set ",
                     .description = " is a collection of fault tolerant fans that provide redundant cooling."})
{
}

std::vector<int> ZMV_FanRedundancySet::findEvents(Change const& change) const
{
    return ZMV::findEvents(alertRules, change);
}

Alert ZMV_FanRedundancySet::makeAlert(int event) const
{
    return fanAlert(event, _group.number, getPath().str());
}

} // namespace ZMV
