#include "powerAlerts.h"

#include <algorithm>

namespace ZMV {

namespace {

// The other events have none.
struct Trap {
    int event;
    int number;
    int flags;
    int supplyStatus = 0; // only in the traps that describe the supply
};

constexpr Trap traps[] = {
    {supplyRemoved, 6034, 12},       {supplyInserted, 6033, 8},          {supplyFailed, 6050, 16, 2},
    {supplyInputLost, 6050, 16, 2},  {supplyDegraded, 6049, 12, 2},      {supplyRepaired, 6048, 8, 1},
    {powerRedundancyLost, 6032, 12}, {powerRedundancyRestored, 6054, 8},
};

std::vector<TrapVariable> trapOf(int event, int number, PowerSupply const* supply)
{
    auto const* const trap = std::ranges::find(traps, event, &Trap::event);
    if (trap == std::end(traps))
        return {};
    auto variables = makeTrap(trap->number, trap->flags);
    auto const add = [&](char const* name, decltype(TrapVariable::value) const& value, char const* column) {
        variables.push_back({name, value, std::string(".6.2.9.3.1.") + column + ".0." + std::to_string(number)});
    };
    add("tlvHeFltTolPowerSupplyChassis", 0, "1");
    if (!supply)
        return variables;
    add("tlvHeFltTolPowerSupplyBay", number, "2");
    // Asked at each change, also when a supply has just come: once it has failed, it may not tell them any more.
    auto const numbers = supply->data.numbers();
    if (!trap->supplyStatus)
        return variables;
    add("tlvHeFltTolPowerSupplyStatus", trap->supplyStatus, "5");
    add("tlvHeFltTolPowerSupplyModel", "", "10");
    add("tlvHeFltTolPowerSupplySerialNumber", numbers.serial, "11");
    add("tlvHeFltTolPowerSupplyAutoRev", "", "12");
    add("tlvHeFltTolPowerSupplyFirmwareRev", "", "14");
    add("tlvHeFltTolPowerSupplySparePartNum", numbers.part, "16");
    variables.push_back({"tlvSiServerSystemId", ZMVUtil::getServerSystemId(Logger()), ".2.2.4.17"});
    return variables;
}

Alert powerAlert(int event, int number, PowerSupply const* supply, std::string const& path)
{
    return {.alertClass = powerSupplyIndication,
            .event = event,
            .suffix = std::to_string(number),
            .element = path,
            .trap = trapOf(event, number, supply)};
}

} // namespace

Alert powerAlert(int event, PowerSupply const& supply, std::string const& path)
{
    return powerAlert(event, supply.attributes.number, &supply, path);
}

Alert powerAlert(int event, int set, std::string const& path)
{
    return powerAlert(event, set, nullptr, path);
}

Alert powerPolicyAlert(std::string const& collectionPath)
{
    return {.alertClass = powerSupplyIndication,
            .event = inclusionChanged,
            .hasNumberInSummary = true,
            .usesOtherCategory = true,
            .element = collectionPath};
}

} // namespace ZMV
