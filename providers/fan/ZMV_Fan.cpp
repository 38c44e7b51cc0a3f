/*
 * Publishes a fan's properties and decides which alerts a change of its status causes.
 * addProperties() combines the element's status with speeds that are read from the hardware during
 * the call. For alerts, findEvents() checks a change against the table of rules, and makeAlert()
 * turns a resulting event into an alert that carries this instance's path.
 */
#include "ZMV_Fan.h"

#include "fanAlerts.h"

namespace ZMV {

namespace {

constexpr int absent = static_cast<int>(fanStatusEnum::notPresent);

// A fan that is missing from the start isn't reported as removed. A change from absent to ok
// matches only fanInserted, since fanRepaired excludes it, whereas a change from absent to failed
// matches both fanInserted and fanFailed.
constexpr AlertRule alertRules[] = {
    {fanRemoved, [](Change const& c) { return c.current == absent && !c.isFirst; }},
    {fanInserted, [](Change const& c) { return c.previous == absent; }},
    {fanFailed, [](Change const& c) { return c.current == Fan::failed; }},
    {fanDegraded, [](Change const& c) { return c.current == Fan::degraded; }},
    {fanRepaired, [](Change const& c) { return c.current == Fan::ok && c.previous != absent; }},
};

} // namespace

void ZMV_Fan::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t revolutionsPerMinute = 0, percent = 1;
    // Converted once, so that the status properties and the description agree.
    auto const status = _fan->toElementStatus(getStatus());

    addSameValue(instance, {"Name", "Caption", "ElementName"}, _fan->getLabel());
    instance.addProperty("ActiveCooling", true);
    addFixedEnabledState(instance);
    instance.addProperty("FanType", _fan->getCimFanType());
    addAllStatusProperties(instance, status);
    instance.addProperty("Description", _fan->getDescription(status));
    addTimeOfLastStateChange(instance, getLastStateChange());
    addIfKnown(instance, "VariableSpeed", _fan->data, &FanMRADataObject::fanSupportsVariableSpeed);
    // "DesiredSpeed" is always in revolutions per minute, so it is missing if the fan reports its speed as a
    // percentage.
    if (auto const speed = _fan->readSpeedInRpm()) {
        instance.addProperty("DesiredSpeed", static_cast<uint64_t>(*speed));
        instance.addProperty("CurrentSpeed", static_cast<uint64_t>(*speed));
        instance.addProperty("CurrentSpeedUnits", revolutionsPerMinute);
    }
    // A fan that reports 45 percent gets a CurrentSpeed of 45 with the unit 1 and no DesiredSpeed.
    // If neither speed is known, all three properties are missing.
    if (auto const speed = _fan->readSpeedInPercent()) {
        instance.addProperty("CurrentSpeed", static_cast<uint64_t>(*speed));
        instance.addProperty("CurrentSpeedUnits", percent);
    }
}

std::vector<int> ZMV_Fan::findEvents(Change const& change) const
{
    // The qualification is required: inside the class, the member function hides the function of
    // the same name in the namespace.
    return ZMV::findEvents(alertRules, change);
}

Alert ZMV_Fan::makeAlert(int event) const
{
    return makeFanAlert(event, *_fan, getPath().str());
}

} // namespace ZMV
