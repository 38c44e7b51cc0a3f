/*
 * Publishes a redundancy group of fans and raises alerts when its state changes. makeGroup()
 * translates the record into the form that RedundancySet expects, including a function that reads
 * the current state. Changes of this state are checked against the table of rules.
 */
#include "ZMV_FanRedundancySet.h"

#include "fanAlerts.h"

namespace ZMV {

namespace {

using Data = FanMRARedundancyDataObject;
using Set = RedundancySet;

// Rules can overlap: a change from lost to degraded matches both fanRedundancyRestored and
// fanRedundancyReduced. A change between lost and failed, in either direction, isn't a
// restoration.
constexpr AlertRule alertRules[] = {
    {fanRedundancyRestored, [](Change const& c) { return c.previous == Set::lost && c.current != Set::failed; }},
    {fanRedundancyRestored, [](Change const& c) { return c.previous == Set::failed && c.current != Set::lost; }},
    {fanRedundancyReduced, [](Change const& c) { return c.current == Set::degraded; }},
    {fanRedundancyLost, [](Change const& c) { return c.current == Set::lost; }},
    {fanRedundancySetFailed, [](Change const& c) { return c.current == Set::failed; }},
};

Set::Group makeGroup(int number, Data const& record)
{
    // Without an ID in the record, the number stands in: the second group gets the ID 2. readState
    // keeps a copy of the record, since it is called later.
    return {.number = number,
            .id = getValue(record, &Data::getFanRedundancyGroupId).value_or(number),
            .minNumberNeeded = getValue(record, &Data::getFanMinRequiredForRedundancyToRun),
            .maxNumberSupported = getValue(record, &Data::getFanMaxSupportedForRedundancy),
            .readState = [record] { return getValueAsInt(record, &Data::getFanRedundancyState); }};
}

} // namespace

ZMV_FanRedundancySet::ZMV_FanRedundancySet(Publisher const& publisher, int number, Data const& record)
    : RedundancySet(publisher, "ZMV_FanRedundancySet", makeGroup(number, record),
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
    // Alerts name the set by its number, which can differ from the group's ID.
    return makeFanRedundancyAlert(event, _group.number, getPath().str());
}

} // namespace ZMV
