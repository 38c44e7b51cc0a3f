#include "ZMV_PowerSupply.h"

#include "powerAlerts.h"

#include <iterator>

namespace ZMV {

namespace {

using Extended = powerSupplyExtendedStatusEnum;

constexpr AlertRule alertRules[] = {
    {supplyRemoved, [](Change const& c) { return c.current == PowerSupply::absent && !c.isFirst; }},
    {supplyInserted, [](Change const& c) { return c.previous == PowerSupply::absent; }},
    {supplyFailed, [](Change const& c) { return c.current == PowerSupply::failed; }},
    {supplyInputLost, [](Change const& c) { return c.current == PowerSupply::inputLost; }},
    {supplyDegraded, [](Change const& c) { return c.current == PowerSupply::degraded; }},
    {supplyRepaired, [](Change const& c) { return c.current == PowerSupply::ok && c.previous != PowerSupply::absent; }},
};

} // namespace

bool ZMV_PowerSupply::hasFailed() const
{
    return PluggedDeviceElement::hasFailed() || getStatus() == PowerSupply::inputLost;
}

ElementStatus ZMV_PowerSupply::status() const
{
    switch (getStatus()) {
    case PowerSupply::inputLost: return _supply->toElementStatus(PowerSupply::failed);
    case PowerSupply::predictiveFailure: {
        auto status = _supply->toElementStatus(PowerSupply::degraded);
        status.text += ", it is predicted to fail";
        return status;
    }
    default: return _supply->toElementStatus(getStatus());
    }
}

// The maker's statuses begin at 32768. What the supply's status tells takes the place of an extended status that the
// hardware doesn't tell.
ElementStatus ZMV_PowerSupply::extendedStatus() const
{
    static constexpr char const* texts[] = {"Error",          "OverVoltage",   "OverCurrent",   "OverTemp",
                                            "InputLoss",      "FanFailure",    "VoltageInHigh", "VoltageInLow",
                                            "VoltageOutHigh", "VoltageOutLow", "InletTempHigh", "InternalTempHigh",
                                            "VauxHigh",       "VauxLow"};

    auto extended = _supply->extendedStatus();
    if (extended == Extended::none && getStatus() == PowerSupply::inputLost)
        extended = Extended::inputLoss;
    auto const code = static_cast<int>(extended);
    if (code >= 1 && code <= std::ssize(texts))
        return {operationalStatus(32767 + code), std::string("Extended Status ") + texts[code - 1]};
    if (getStatus() == PowerSupply::predictiveFailure)
        return {operationalStatus::predictedFailure, "Extended Status predictive failure detected"};
    return {operationalStatus::ok, "No Extended Status"};
}

void ZMV_PowerSupply::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const current = status();
    addSameValue(instance, {"Name", "Caption", "ElementName"}, _supply->label());
    addFixedEnabledState(instance);
    instance.addProperty("PowerSupplyType", _supply->powerSupplyType());
    addHealthAndStatus(instance, current.status);
    addOperationalStatus(instance, {current, extendedStatus()});
    instance.addProperty("Description", _supply->description(current));
    addTimeOfLastStateChange(instance, lastStateChange());
    instance.addProperty("TotalOutputPower", _supply->outputPower().value_or(0) * 1000); // milliwatts
}

std::vector<int> ZMV_PowerSupply::findEvents(Change const& change) const
{
    if (!isIncluded())
        return {};
    auto cause = change;
    if (change.current == PowerSupply::failed && _supply->extendedStatus() == Extended::inputLoss)
        cause.current = PowerSupply::inputLost;
    return ZMV::findEvents(alertRules, cause);
}

Alert ZMV_PowerSupply::makeAlert(int event) const
{
    return powerAlert(event, *_supply, getPath().str());
}

} // namespace ZMV
