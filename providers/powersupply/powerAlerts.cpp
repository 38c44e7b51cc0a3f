#include "powerAlerts.h"

#include <algorithm>

namespace ZMV {

namespace {

// The SNMP trap that belongs to an event. Alerts about events that are missing from the table `traps` have no trap.
struct Trap {
    int event;
    int number;
    int flags;
    int supplyStatus = 0; // 0: the trap contains neither the status of the power supply nor its numbers
};

constexpr Trap traps[] = {
    {supplyRemoved, 6034, 12},       {supplyInserted, 6033, 8},          {supplyFailed, 6050, 16, 2},
    {supplyInputLost, 6050, 16, 2},  {supplyDegraded, 6049, 12, 2},      {supplyRepaired, 6048, 8, 1},
    {powerRedundancyLost, 6032, 12}, {powerRedundancyRestored, 6054, 8},
};

// Returns the variables of the trap, or an empty list if the event has no trap. `supply` is null if the event is about
// a redundancy set. `number` identifies the power supply or the redundancy set.
std::vector<TrapVariable> makeEventTrap(int event, int number, PowerSupply const* supply)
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
    // Read the numbers even if this trap doesn't contain them. After a later failure of the power supply, its inventory
    // record may be unreadable. In that case, readPartAndSerialNumber() returns the numbers that it has read before.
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
            .trap = makeEventTrap(event, number, supply)};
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

Alert makeInclusionChangedAlert(std::string const& collectionPath)
{
    return {.alertClass = powerSupplyIndication,
            .event = inclusionChanged,
            .hasNumberInSummary = true,
            .usesOtherCategory = true,
            .element = collectionPath};
}

} // namespace ZMV
