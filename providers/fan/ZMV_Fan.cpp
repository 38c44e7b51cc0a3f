#include "ZMV_Fan.h"

#include "ZMV_FanIndication.h"

namespace ZMV {

namespace {

constexpr int absent = static_cast<int>(fanStatusEnum::notPresent);

constexpr AlertRule alertRules[] = {
    {1, [](Change const& c) { return c.now == absent && !c.atStart; }, "Send fan removed indication"},
    {2, [](Change const& c) { return c.before == absent; }, "Send fan inserted indication"},
    {3, [](Change const& c) { return c.now == BayStatus::failed; }, "Send fan failed indication"},
    {9, [](Change const& c) { return c.now == BayStatus::degraded; }, "Send fan degraded indication"},
    {4, [](Change const& c) { return c.now == BayStatus::ok && c.before != absent; }, "Send fan repaired indication"},
};

} // namespace

void ZMV_Fan::addProperties(CmpiCpp::CmpiInstance& instance)
{
    constexpr uint16_t revolutionsPerMinute = 0, percent = 1;
    auto const status = _bay.presentation(getStatus());

    addEach(instance, {"Name", "Caption", "ElementName"}, _bay.label());
    instance.addProperty("ActiveCooling", true);
    addFixedState(instance);
    instance.addProperty("FanType", purposeOf(_fan).fanType);
    addStatus(instance, status);
    instance.addProperty("Description", _bay.description(status));
    addTimeOfLastStateChange(instance);
    addIfKnown(instance, "VariableSpeed", _fan, &FanMRADataObject::fanSupportsVariableSpeed);
    // A percentage takes the place of the current speed; what the fan shall do stays in revolutions.
    if (auto const speed = speedOf(_fan)) {
        instance.addProperty("DesiredSpeed", static_cast<uint64_t>(*speed));
        instance.addProperty("CurrentSpeed", static_cast<uint64_t>(*speed));
        instance.addProperty("CurrentSpeedUnits", revolutionsPerMinute);
    }
    if (auto const speed = percentSpeedOf(_fan)) {
        instance.addProperty("CurrentSpeed", static_cast<uint64_t>(*speed));
        instance.addProperty("CurrentSpeedUnits", percent);
    }
}

void ZMV_Fan::sendAlerts(Change const& change, Pass const& pass)
{
    ZMV_FanIndication sender(logger(), nameSpace());
    auto const type = valueOf(_fan, &FanMRADataObject::getFanType).value_or(fanTypeEnum::chassis);
    raiseAlerts(alertRules, change, pass, logger(), [&](int event) {
        sender.sendIndication(event, _bay.number, type, _bay.redundancyGroup.has_value(), getPath().str(),
                              pass.context);
    });
}

} // namespace ZMV
