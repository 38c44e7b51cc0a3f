#include "PowerSupply.h"

namespace ZMV {

namespace {

using Data = PowerSupplyMRADataObject;

// What a supply feeds, as CIM and as texts tell it.
struct Purpose {
    uint16_t powerSupplyType;
    char const* text;
};

Purpose purposeOf(Data const& supply)
{
    switch (getValue(supply, &Data::getPowerSupplyType).value_or(powerSupplyTypeEnum::unknown)) {
    case powerSupplyTypeEnum::physical: return {11, "Chassis. "};
    case powerSupplyTypeEnum::virtualSupply: return {29, "Software Defined."};
    default: return {0, "Unknown. "};
    }
}

PluggedDevice::Attributes factsOf(int number, Data const& supply)
{
    auto const location = getValue(supply, &Data::getPhysLoc).value_or(BMC_physloc_NULL);
    return {.kind = "Power Supply",
            .number = number,
            .name = getValue(supply, &Data::getPowerSupplyName).value_or(""),
            .purpose = std::string(" provides power for ") + purposeOf(supply).text,
            .location = location,
            .identity = location,
            .redundancyGroup = getValue(supply, &Data::getPowerSupplyRedundancyGroupId),
            .hotPluggable = getValue(supply, &Data::powerSupplyHotPluggable),
            .absent = PowerSupply::absent};
}

} // namespace

PowerSupply::PowerSupply(int number, Data const& given)
    : PluggedDevice(factsOf(number, given), [given] { return given.liveState(); }), data(given)
{
}

uint16_t PowerSupply::powerSupplyType() const
{
    return purposeOf(data).powerSupplyType;
}

std::optional<uint32_t> PowerSupply::outputPower() const
{
    return getValue(data, &Data::getPowerSupplyTotalOutputPower);
}

powerSupplyExtendedStatusEnum PowerSupply::extendedStatus() const
{
    return getValue(data, &Data::getPowerSupplyExtendedStatus).value_or(powerSupplyExtendedStatusEnum::none);
}

} // namespace ZMV
