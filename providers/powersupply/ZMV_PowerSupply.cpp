#include "ZMV_PowerSupply.h"

#include "ZMV_PowerSupplyIndication.h"

#include <iterator>

namespace ZMV {

namespace {

using Extended = powerSupplyExtendedStatusEnum;

constexpr int inputLost = static_cast<int>(powerSupplyStatusEnum::inputLost);
constexpr int predictiveFailure = static_cast<int>(powerSupplyStatusEnum::predictiveFailure);
constexpr int absent = static_cast<int>(powerSupplyStatusEnum::notPresent);

constexpr AlertRule alertRules[] = {
    {1, [](Change const& c) { return c.now == absent && !c.atStart; }, "Send power supply removed indication"},
    {2, [](Change const& c) { return c.before == absent; }, "Send power supply inserted indication"},
    {3, [](Change const& c) { return c.now == BayStatus::failed; }, "Send power supply failed indication"},
    {9, [](Change const& c) { return c.now == inputLost; }, "Send power supply ac input lost indication"},
    {20, [](Change const& c) { return c.now == BayStatus::degraded; }, "Send power supply degraded indication"},
    {4, [](Change const& c) { return c.now == BayStatus::ok && c.before != absent; },
     "Send power supply repaired indication"},
};

// The second element of "OperationalStatus" and "StatusDescriptions".
struct ExtendedPresentation {
    uint16_t operationalStatus;
    std::string text;
};

// What the supply's status tells takes the place of an extended status that the hardware doesn't tell.
ExtendedPresentation presentation(Extended extended, int status)
{
    static constexpr char const* texts[] = {"Error",          "OverVoltage",   "OverCurrent",   "OverTemp",
                                            "InputLoss",      "FanFailure",    "VoltageInHigh", "VoltageInLow",
                                            "VoltageOutHigh", "VoltageOutLow", "InletTempHigh", "InternalTempHigh",
                                            "VauxHigh",       "VauxLow"};

    if (extended == Extended::none && status == inputLost)
        extended = Extended::inputLoss;
    auto const code = static_cast<int>(extended);
    if (code >= 1 && code <= std::ssize(texts))
        return {static_cast<uint16_t>(32767 + code), std::string("Extended Status ") + texts[code - 1]};
    if (status == predictiveFailure)
        return {5, "Extended Status predictive failure detected"};
    return {2, "No Extended Status"};
}

} // namespace

bool ZMV_PowerSupply::hasFailed() const
{
    return BayDevice::hasFailed() || getStatus() == inputLost;
}

Extended ZMV_PowerSupply::extendedStatus() const
{
    return valueOf(_supply, &PowerSupplyMRADataObject::getPowerSupplyExtendedStatus).value_or(Extended::none);
}

StatusPresentation ZMV_PowerSupply::presentation() const
{
    switch (getStatus()) {
    case inputLost: return _bay.presentation(BayStatus::failed);
    case predictiveFailure: {
        auto status = _bay.presentation(BayStatus::degraded);
        status.text += ", it is predicted to fail";
        return status;
    }
    default: return _bay.presentation(getStatus());
    }
}

void ZMV_PowerSupply::addProperties(CmpiCpp::CmpiInstance& instance)
{
    auto const status = presentation();
    auto const extended = ZMV::presentation(extendedStatus(), getStatus());
    auto const watts = valueOf(_supply, &PowerSupplyMRADataObject::getPowerSupplyTotalOutputPower).value_or(0);

    addEach(instance, {"Name", "Caption", "ElementName"}, _bay.label());
    addFixedState(instance);
    instance.addProperty("PowerSupplyType", purposeOf(_supply).powerSupplyType);
    addHealth(instance, status);
    instance.addProperty("OperationalStatus", numberArray({status.operationalStatus, extended.operationalStatus}));
    instance.addProperty("StatusDescriptions", textArray({status.text, extended.text}));
    instance.addProperty("Description", _bay.description(status));
    addTimeOfLastStateChange(instance);
    instance.addProperty("TotalOutputPower", watts * 1000); // milliwatts
}

void ZMV_PowerSupply::sendAlerts(Change const& change, Pass const& pass)
{
    if (!isIncluded()) {
        logger().info("PowerSupply Status filter Included prop is false. No Indications sent.");
        return;
    }
    ZMV_PowerSupplyIndication sender(logger(), nameSpace());
    auto cause = change;
    if (change.now == BayStatus::failed && extendedStatus() == Extended::inputLoss)
        cause.now = inputLost;
    raiseAlerts(alertRules, cause, pass, logger(),
                [&](int event) { sender.sendIndication(event, _bay.number, getPath().str(), pass.context, &_supply); });
}

} // namespace ZMV
