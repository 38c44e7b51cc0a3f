#include "ZMV_FanRedundancySet.h"

#include "ZMV_FanIndication.h"

namespace ZMV {

namespace {

using Data = FanMRARedundancyDataObject;
using Set = RedundancySet;

constexpr AlertRule alertRules[] = {
    {8, [](Change const& c) { return c.before == Set::lost && c.now != Set::failed; },
     "Send fan redundancy restored indication."},
    {8, [](Change const& c) { return c.before == Set::failed && c.now != Set::lost; },
     "Send fan redundancy restored indication."},
    {5, [](Change const& c) { return c.now == Set::degraded; }, "Send fan redundancy reduced indication."},
    {6, [](Change const& c) { return c.now == Set::lost; }, "Send fan redundancy lost indication."},
    {10, [](Change const& c) { return c.now == Set::failed; }, "Send fan redundancy set failed indication."},
};

RedundancySet::Group groupOf(int number, Data const& group)
{
    return {.number = number,
            .id = valueOf(group, &Data::getFanRedundancyGroupId).value_or(number),
            .minNumberNeeded = valueOf(group, &Data::getFanMinRequiredForRedundancyToRun),
            .maxNumberSupported = valueOf(group, &Data::getFanMaxSupportedForRedundancy),
            .readState = [group] { return codeOf(group, &Data::getFanRedundancyState); }};
}

} // namespace

ZMV_FanRedundancySet::ZMV_FanRedundancySet(Logger const& logger, std::string const& nameSpace, int number,
                                           FanMRARedundancyDataObject const& group)
    : RedundancySet(logger, nameSpace, "ZMV_FanRedundancySet", groupOf(number, group),
                    {.caption = "Cooling Redundancy Set ",
                     .description = " is a collection of fault tolerant fans that provide redundant cooling.",
                     .passBegins = "_bootedNonRedundant start",
                     .passEnds = "_bootedNonRedundant end"})
{
}

void ZMV_FanRedundancySet::sendAlerts(Change const& change, Pass const& pass)
{
    ZMV_FanIndication sender(logger(), nameSpace());
    if (change.now == failed)
        logger().info("send redundancy set failed indication");
    raiseAlerts(alertRules, change, pass, logger(), [&](int event) {
        sender.sendIndication(event, _group.number, fanTypeEnum::chassis, true, getPath().str(), pass.context);
    });
}

} // namespace ZMV
