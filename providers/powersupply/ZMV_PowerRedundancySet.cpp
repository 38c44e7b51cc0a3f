#include "ZMV_PowerRedundancySet.h"

#include "ZMV_PowerSupply.h"
#include "ZMV_PowerSupplyIndication.h"

namespace ZMV {

namespace {

using Data = PowerSupplyMRARedundancyDataObject;
using Set = RedundancySet;

constexpr AlertRule alertRules[] = {
    {8, [](Change const& c) { return c.before == Set::lost && c.now != Set::failed; },
     "Send power redundancy restored indication."},
    {5, [](Change const& c) { return c.now == Set::degraded; }, "Send power redundancy reduced indication."},
    {6, [](Change const& c) { return c.now == Set::lost; }, "Send power redundancy lost indication."},
    {21, [](Change const& c) { return c.now == Set::failed; }, "Send power redundancy set failed indication."},
};

RedundancySet::Group groupOf(int number, Data const& group)
{
    return {.number = number,
            .id = valueOf(group, &Data::getPowerSupplyRedundancyGroupId).value_or(number),
            .minNumberNeeded = valueOf(group, &Data::getPowerSupplyMinRequiredForRedundancyToRun),
            .maxNumberSupported = valueOf(group, &Data::getPowerSupplyMaxSupportedForRedundancy),
            .readState = [group] { return codeOf(group, &Data::getPowerSupplyRedundancyState); }};
}

} // namespace

ZMV_PowerRedundancySet::ZMV_PowerRedundancySet(Logger const& logger, std::string const& nameSpace, int number,
                                               PowerSupplyMRARedundancyDataObject const& group)
    : RedundancySet(logger, nameSpace, "ZMV_PowerRedundancySet", groupOf(number, group),
                    {.caption = "Power Redundancy Set ",
                     .description = " is a collection of fault tolerant power supplies that provide redundant power.",
                     .passBegins = "start",
                     .passEnds = "bootedNonRedundant end"})
{
}

bool ZMV_PowerRedundancySet::isIncluded()
{
    bool included = true;
    for (auto const* const supply : _members) {
        if (supply->getStatus() == BayStatus::ok)
            continue;
        logger().info("powerSupply is Failed...");
        included = supply->isIncluded();
        if (included) {
            logger().info("One failed powerSupply _included is true!");
            break;
        }
    }
    logger().info("Returning included = %d", included);
    return included;
}

void ZMV_PowerRedundancySet::sendAlerts(Change const& change, Pass const& pass)
{
    ZMV_PowerSupplyIndication sender(logger(), nameSpace());
    if (change.now == failed)
        logger().info("send redundancy failed indication");
    raiseAlerts(alertRules, change, pass, logger(), [&](int event) {
        sender.sendIndication(event, _group.number, getPath().str(), pass.context, nullptr);
    });
}

} // namespace ZMV
