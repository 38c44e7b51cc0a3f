/*
 * Adapts a power supply record to the general PluggedDevice class. The constructor translates the
 * record into attributes and passes a function that reads the live state, while the remaining
 * methods query the stored copy of the record. Values that can't be read are replaced by neutral
 * defaults or passed on as empty optionals.
 */
#include "PowerSupply.h"

namespace ZMV {

namespace {

using Data = PowerSupplyMRADataObject;

struct Purpose {
    uint16_t powerSupplyType; // value of the CIM property "PowerSupplyType"
    char const* text;         // completes the sentence "... provides power for "
};

Purpose getPurpose(Data const& supply)
{
    // An unreadable type is treated like the type `unknown`, so both give 0 and "Unknown. ".
    switch (getValue(supply, &Data::getPowerSupplyType).value_or(powerSupplyTypeEnum::unknown)) {
    case powerSupplyTypeEnum::physical: return {11, "Chassis. "};
    case powerSupplyTypeEnum::virtualSupply: return {29, "Software Defined."};
    default: return {0, "Unknown. "};
    }
}

PluggedDevice::Attributes makeAttributes(int number, Data const& supply)
{
    // The location also serves as the identity of the device. Without a readable location, both
    // are BMC_physloc_NULL.
    auto const location = getValue(supply, &Data::getPhysLoc).value_or(BMC_physloc_NULL);
    return {.kind = "Power Supply",
            .number = number,
            .name = getValue(supply, &Data::getPowerSupplyName).value_or(""),
            .purpose = std::string(" provides power for ") + getPurpose(supply).text,
            .location = location,
            .identity = location,
            .redundancyGroup = getValue(supply, &Data::getPowerSupplyRedundancyGroupId),
            .hotPluggable = getValue(supply, &Data::powerSupplyHotPluggable),
            .absentStatus = PowerSupply::absent};
}

} // namespace

// The base class is initialized before `data`, so its arguments must use `record` and not `data`.
// The lambda holds its own copy of the record and therefore doesn't depend on the lifetime of the
// parameter.
PowerSupply::PowerSupply(int number, Data const& record)
    : PluggedDevice(makeAttributes(number, record), [record] { return record.readLiveState(); }), data(record)
{
}

uint16_t PowerSupply::getCimPowerSupplyType() const
{
    return getPurpose(data).powerSupplyType;
}

std::optional<uint32_t> PowerSupply::readOutputPower() const
{
    return getValue(data, &Data::getPowerSupplyTotalOutputPower);
}

powerSupplyExtendedStatusEnum PowerSupply::readExtendedStatus() const
{
    return getValue(data, &Data::getPowerSupplyExtendedStatus).value_or(powerSupplyExtendedStatusEnum::none);
}

} // namespace ZMV
