/*
 * Describes a power supply as a CIM logical device and decides which alerts its status changes
 * raise. The hardware knows two codes that the shared device classes don't, `inputLost` and
 * `predictiveFailure`, so the methods here map them to shared codes or add an extended status.
 * Status and label come from the PowerSupply object that all elements of the supply share, while
 * output power and extended status are read from the hardware when needed.
 */
#include "ZMV_PowerSupply.h"

#include "powerAlerts.h"

#include <iterator>

namespace ZMV {

namespace {

using Extended = powerSupplyExtendedStatusEnum;

// A supply that is missing at the first reading isn't reported as removed. A change from absent to
// OK matches only "inserted" and not "repaired", while a change from absent to failed matches both
// "inserted" and "failed".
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
    // The base class handles the shared codes, so the loss of input power has to be added here.
    return PluggedDeviceElement::hasFailed() || getStatus() == PowerSupply::inputLost;
}

ElementStatus ZMV_PowerSupply::getElementStatus() const
{
    // toElementStatus() gets the nearest shared code for the two special ones. Lost input power
    // thus looks like a failure here, and only the extended status tells them apart.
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

// Returns the extended status, which explains why the power supply doesn't work properly. If the hardware reports no
// extended status, the result shows whether the normal status is `inputLost` or `predictiveFailure`.
ElementStatus ZMV_PowerSupply::readExtendedElementStatus() const
{
    constexpr int firstManufacturerStatus = 32768; // CIM reserves the values from 32768 for manufacturers
    static constexpr char const* texts[] = {"Error",          "OverVoltage",   "OverCurrent",   "OverTemp",
                                            "InputLoss",      "FanFailure",    "VoltageInHigh", "VoltageInLow",
                                            "VoltageOutHigh", "VoltageOutLow", "InletTempHigh", "InternalTempHigh",
                                            "VauxHigh",       "VauxLow"};

    auto extended = _supply->readExtendedStatus();
    if (extended == Extended::none && getStatus() == PowerSupply::inputLost)
        extended = Extended::inputLoss;
    auto const code = static_cast<int>(extended);
    // Codes start at 1 but the array at 0, hence the subtraction. Code 5 gives the status 32768 +
    // 5 - 1 = 32772 and the text "Extended Status InputLoss". The 14 texts must stay in the order
    // of the codes; 0 and codes above 14 continue below.
    if (code >= 1 && code <= std::ssize(texts))
        return {operationalStatus(firstManufacturerStatus + code - 1),
                std::string("Extended Status ") + texts[code - 1]};
    if (getStatus() == PowerSupply::predictiveFailure)
        return {operationalStatus::predictedFailure, "Extended Status predictive failure detected"};
    return {operationalStatus::ok, "No Extended Status"};
}

void ZMV_PowerSupply::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const current = getElementStatus();
    addSameValue(instance, {"Name", "Caption", "ElementName"}, _supply->getLabel());
    addFixedEnabledState(instance);
    instance.addProperty("PowerSupplyType", _supply->getCimPowerSupplyType());
    addHealthAndStatus(instance, current.status);
    // The general status comes first and the extended status second.
    addOperationalStatus(instance, {current, readExtendedElementStatus()});
    instance.addProperty("Description", _supply->getDescription(current));
    addTimeOfLastStateChange(instance, getLastStateChange());
    // A reading of 750 watts is published as 750000. If the reading fails, the property is 0 and
    // not missing.
    instance.addProperty("TotalOutputPower", _supply->readOutputPower().value_or(0) * 1000); // in milliwatts
}

std::vector<int> ZMV_PowerSupply::findEvents(Change const& change) const
{
    // Excluded supplies raise no alerts, and returning early also avoids reading the hardware for
    // them.
    if (!isIncluded())
        return {};
    // A power supply without input power may report a failure. In this case, raise the alert about lost input power
    // instead of the alert about a failure.
    auto preciseChange = change;
    // Only the copy is changed, so the correction affects the choice of the alert and not the
    // stored status.
    if (change.current == PowerSupply::failed && _supply->readExtendedStatus() == Extended::inputLoss)
        preciseChange.current = PowerSupply::inputLost;
    return ZMV::findEvents(alertRules, preciseChange);
}

Alert ZMV_PowerSupply::makeAlert(int event) const
{
    return makePowerSupplyAlert(event, *_supply, getPath().str());
}

} // namespace ZMV
