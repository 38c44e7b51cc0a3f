/*
 * Describes a redundancy group of power supplies and turns changes of its state into alerts. The
 * base class RedundancySet gets the group data and a function for reading the state, and calls
 * back for the events and alerts that are specific to power supplies. The members, which the
 * provider adds after construction, decide whether the set counts for the collection.
 */
#include "ZMV_PowerRedundancySet.h"

#include "ZMV_PowerSupply.h"
#include "powerAlerts.h"

#include <algorithm>

namespace ZMV {

namespace {

using Data = PowerSupplyMRARedundancyDataObject;
using Set = RedundancySet;

// A change can satisfy more than one condition: going from lost to degraded matches both
// "restored" and "reduced". Going from lost to failed matches only "failed".
constexpr AlertRule alertRules[] = {
    {powerRedundancyRestored, [](Change const& c) { return c.previous == Set::lost && c.current != Set::failed; }},
    {powerRedundancyReduced, [](Change const& c) { return c.current == Set::degraded; }},
    {powerRedundancyLost, [](Change const& c) { return c.current == Set::lost; }},
    {powerRedundancySetFailed, [](Change const& c) { return c.current == Set::failed; }},
};

Set::Group makeGroup(int number, Data const& record)
{
    // Without a readable group ID, the position in the list takes its place, so the second record
    // gets the ID 2. The provider compares this ID with the group of each supply to find the
    // members.
    return {.number = number,
            .id = getValue(record, &Data::getPowerSupplyRedundancyGroupId).value_or(number),
            .minNumberNeeded = getValue(record, &Data::getPowerSupplyMinRequiredForRedundancyToRun),
            .maxNumberSupported = getValue(record, &Data::getPowerSupplyMaxSupportedForRedundancy),
            .readState = [record] { return getValueAsInt(record, &Data::getPowerSupplyRedundancyState); }};
}

} // namespace

ZMV_PowerRedundancySet::ZMV_PowerRedundancySet(Publisher const& publisher, int number, Data const& record)
    : RedundancySet(publisher, "ZMV_PowerRedundancySet", makeGroup(number, record),
                    {.caption = "Power Redundancy Set ",
                     .description = " is a collection of fault tolerant power supplies that provide redundant power."})
{
}

bool ZMV_PowerRedundancySet::isIncluded() const
{
    // A set without members is included, because all_of() is true for an empty range. With one
    // supply OK and one failed, only the failed one decides: the set is left out if clients have
    // excluded that supply, even if the other is included.
    auto const isOk = [](auto const* supply) { return supply->getStatus() == PowerSupply::ok; };
    return std::ranges::all_of(_members, isOk) ||
           std::ranges::any_of(_members, [&](auto const* supply) { return !isOk(supply) && supply->isIncluded(); });
}

std::vector<int> ZMV_PowerRedundancySet::findEvents(Change const& change) const
{
    return ZMV::findEvents(alertRules, change);
}

Alert ZMV_PowerRedundancySet::makeAlert(int event) const
{
    return makePowerRedundancyAlert(event, _group.number, getPath().str());
}

} // namespace ZMV
