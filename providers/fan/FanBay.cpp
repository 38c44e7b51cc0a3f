/*
 * Translates a fan record into a Bay, a purpose and speeds. The functions keep no state: bayOf()
 * collects the descriptive values once and adds a function for reading the status later, while the
 * speed functions query the record at each call. Missing values become defaults in the Bay, but
 * stay std::nullopt in the speeds.
 */
#include "FanBay.h"

#include <algorithm>

namespace ZMV {

// The number and the text come from one switch, so they can't contradict each other. A missing or
// unlisted type gives 0 and "Unknown. ".
FanPurpose purposeOf(FanMRADataObject const& fan)
{
    switch (valueOf(fan, &FanMRADataObject::getFanType).value_or(fanTypeEnum::unknown)) {
    case fanTypeEnum::processor: return {22, "Processor. "};
    case fanTypeEnum::chassis: return {11, "Chassis. "};
    case fanTypeEnum::powerSupplyBays: return {9, "Power Supply Bays. "};
    case fanTypeEnum::memoryBoard: return {6, "Memory Board. "};
    case fanTypeEnum::softwareDefined: return {31, "Software Defined. "};
    default: return {0, "Unknown. "};
    }
}

Bay bayOf(FanMRADataObject const& fan)
{
    // readStatus holds its own copy of the record, so the Bay can outlive the record that was
    // passed in.
    return {.kind = "Fan",
            .number = valueOf(fan, &FanMRADataObject::getFanID).value_or(0),
            .deviceName = valueOf(fan, &FanMRADataObject::getFanName).value_or(""),
            .purpose = std::string(" provides cooling for ") + purposeOf(fan).text,
            .location = valueOf(fan, &FanMRADataObject::getPhysLoc).value_or(BMC_physloc_NULL),
            .identity = BMC_physloc_NULL,
            .redundancyGroup = valueOf(fan, &FanMRADataObject::getFanRedundancyGroupId),
            .hotPluggable = valueOf(fan, &FanMRADataObject::fanHotPluggable),
            .absent = static_cast<int>(fanStatusEnum::notPresent),
            .readStatus = [fan] { return codeOf(fan, &FanMRADataObject::getFanStatus); }};
}

std::optional<int> speedOf(FanMRADataObject const& fan)
{
    return valueOf(fan, &FanMRADataObject::getFanSpeed);
}

std::optional<int> percentSpeedOf(FanMRADataObject const& fan)
{
    constexpr float limit = 1e9; // an int holds it
    auto const percent = valueOf(fan, &FanMRADataObject::getFanPercentSpeed);
    // Clamps before the cast, since converting a float that doesn't fit into an int is undefined.
    // The fraction is cut off: 62.9 becomes 62.
    return percent ? std::optional(static_cast<int>(std::clamp(*percent, -limit, limit))) : std::nullopt;
}

} // namespace ZMV
