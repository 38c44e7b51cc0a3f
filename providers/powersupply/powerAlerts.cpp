#include "powerAlerts.h"

#include <algorithm>

namespace ZMV {

namespace {

// The SNMP trap of an event. Events that are missing from the table `traps` have no trap.
struct Trap {
    int event;
    int number;
    int flags;
    int supplyStatus = 0; // 0: the trap contains neither the status nor other details of the power supply
};

constexpr Trap traps[] = {
    {supplyRemoved, 6034, 12},       {supplyInserted, 6033, 8},          {supplyFailed, 6050, 16, 2},
    {supplyInputLost, 6050, 16, 2},  {supplyDegraded, 6049, 12, 2},      {supplyRepaired, 6048, 8, 1},
    {powerRedundancyLost, 6032, 12}, {powerRedundancyRestored, 6054, 8},
};

// Returns the variables of the SNMP trap for an event, or an empty list if the event has no trap. `number` is the
// number of the power supply or of the redundancy set. `supply` is null if the event is about a redundancy set.
std::vector<TrapVariable> makeTrapVariables(int event, int number, PowerSupply const* supply)
{
    auto const* const trap = std::ranges::find(traps, event, &Trap::event);
    if (trap == std::end(traps))
        return {};
    auto variables = makeTrap(trap->number, trap->flags);
    auto const addVariable = [&](char const* name, decltype(TrapVariable::value) const& value, char const* column) {
        variables.push_back({name, value, std::string(".6.2.9.3.1.") + column + ".0." + std::to_string(number)});
    };
    addVariable("tlvHeFltTolPowerSupplyChassis", 0, "1");
    if (!supply)
        return variables;
    addVariable("tlvHeFltTolPowerSupplyBay", number, "2");
    // Read the part number and the serial number even if this trap doesn't contain them. readPartAndSerialNumber()
    // remembers both numbers, so that a later trap can contain them even if they can't be read any more.
    auto const numbers = supply->data.readPartAndSerialNumber();
    if (!trap->supplyStatus)
        return variables;
    addVariable("tlvHeFltTolPowerSupplyStatus", trap->supplyStatus, "5");
    addVariable("tlvHeFltTolPowerSupplyModel", "", "10");
    addVariable("tlvHeFltTolPowerSupplySerialNumber", numbers.serial, "11");
    addVariable("tlvHeFltTolPowerSupplyAutoRev", "", "12");
    addVariable("tlvHeFltTolPowerSupplyFirmwareRev", "", "14");
    addVariable("tlvHeFltTolPowerSupplySparePartNum", numbers.part, "16");
    variables.push_back({"tlvSiServerSystemId", ZMVUtil::getServerSystemId(Logger()), ".2.2.4.17"});
    return variables;
}

Alert makeAlert(int event, int number, PowerSupply const* supply, std::string const& path)
{
    return {.alertClass = powerSupplyIndication,
            .event = event,
            .suffix = std::to_string(number),
            .element = path,
            .trap = makeTrapVariables(event, number, supply)};
}

} // namespace

Alert makePowerSupplyAlert(int event, PowerSupply const& supply, std::string const& path)
{
    return makeAlert(event, supply.attributes.number, &supply, path);
}

Alert makePowerRedundancyAlert(int event, int setNumber, std::string const& path)
{
    return makeAlert(event, setNumber, nullptr, path);
}

Alert makeExcludedSuppliesChangedAlert(std::string const& collectionPath)
{
    return {.alertClass = powerSupplyIndication,
            .event = excludedSuppliesChanged,
            .hasNumberInSummary = true,
            .usesOtherCategory = true,
            .element = collectionPath};
}

} // namespace ZMV
