#include "ZMV_PowerSupplyIndication.h"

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
    {1, 6034, 12},     // removed
    {2, 6033, 8},      // inserted
    {3, 6050, 16, 2},  // failed
    {9, 6050, 16, 2},  // input lost
    {20, 6049, 12, 2}, // degraded
    {4, 6048, 8, 1},   // repaired
    {6, 6032, 12},     // redundancy lost
    {8, 6054, 8},      // redundancy restored
};

} // namespace

std::vector<TrapVariable> ZMV_PowerSupplyIndication::trapOf(int eventId, int index,
                                                            PowerSupplyMRADataObject const* supply)
{
    auto const* const trap = std::ranges::find(traps, eventId, &Trap::event);
    if (trap == std::end(traps))
        return {};
    auto variables = makeTrap(trap->number, trap->flags);
    auto const add = [&](char const* name, std::variant<int32_t, std::string> const& value, char const* column) {
        variables.push_back({name, value, std::string(".6.2.9.3.1.") + column + ".0." + std::to_string(index)});
    };
    add("tlvHeFltTolPowerSupplyChassis", 0, "1");
    if (!supply)
        return variables;
    add("tlvHeFltTolPowerSupplyBay", index, "2");
    if (!trap->supplyStatus)
        return variables;
    add("tlvHeFltTolPowerSupplyStatus", trap->supplyStatus, "5");
    add("tlvHeFltTolPowerSupplyModel", "", "10");
    add("tlvHeFltTolPowerSupplySerialNumber",
        valueOf(*supply, &PowerSupplyMRADataObject::getPowerSupplySerialNumber).value_or(""), "11");
    add("tlvHeFltTolPowerSupplyAutoRev", "", "12");
    add("tlvHeFltTolPowerSupplyFirmwareRev", "", "14");
    add("tlvHeFltTolPowerSupplySparePartNum",
        valueOf(*supply, &PowerSupplyMRADataObject::getPowerSupplyPartNumber).value_or(""), "16");
    variables.push_back({"tlvSiServerSystemId", ZMVUtil::getServerSystemId(_logger), ".2.2.4.17"});
    return variables;
}

void ZMV_PowerSupplyIndication::sendIndication(int eventId, int index, std::string const& elementPath,
                                               CmpiCpp::CmpiContext const& context,
                                               PowerSupplyMRADataObject const* supply)
{
    send(context, {.event = eventId,
                   .device = std::to_string(index),
                   .element = elementPath,
                   .trap = trapOf(eventId, index, supply)});
}

void ZMV_PowerSupplyIndication::sendPolicyChanged(std::string const& collectionPath,
                                                  CmpiCpp::CmpiContext const& context)
{
    send(context, {.event = 201, .numbered = true, .element = collectionPath});
}

} // namespace ZMV
