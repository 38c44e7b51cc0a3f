/*
 * Translates a power supply record into a Bay, the general description of a pluggable device.
 * Missing values get defaults, such as an empty name or the purpose "Unknown. ", so that a record
 * with gaps still gives a complete Bay.
 */
#include "PowerSupplyBay.h"

namespace ZMV {

using Data = PowerSupplyMRADataObject;

PowerSupplyPurpose purposeOf(PowerSupplyMRADataObject const& supply)
{
    switch (valueOf(supply, &Data::getPowerSupplyType).value_or(powerSupplyTypeEnum::unknown)) {
    case powerSupplyTypeEnum::physical: return {11, "Chassis. "};
    case powerSupplyTypeEnum::virtualSupply: return {29, "Software Defined."};
    default: return {0, "Unknown. "};
    }
}

Bay bayOf(int number, PowerSupplyMRADataObject const& supply)
{
    auto const location = valueOf(supply, &Data::getPhysLoc).value_or(BMC_physloc_NULL);
    // The location doubles as the identity. `readStatus` captures a copy of the record, so the Bay
    // can outlive `supply`, and the status is fetched when the function is called, not here.
    return {.kind = "Power Supply",
            .number = number,
            .deviceName = valueOf(supply, &Data::getPowerSupplyName).value_or(""),
            .purpose = std::string(" provides power for ") + purposeOf(supply).text,
            .location = location,
            .identity = location,
            .redundancyGroup = valueOf(supply, &Data::getPowerSupplyRedundancyGroupId),
            .hotPluggable = valueOf(supply, &Data::powerSupplyHotPluggable),
            .absent = static_cast<int>(powerSupplyStatusEnum::notPresent),
            .readStatus = [supply] { return codeOf(supply, &Data::getPowerSupplyStatus); }};
}

} // namespace ZMV
