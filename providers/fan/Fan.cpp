#include "Fan.h"

#include <algorithm>

namespace ZMV {

namespace {

using Data = FanMRADataObject;

// What a fan cools, as CIM and as texts tell it.
struct Purpose {
    uint16_t fanType;
    char const* text;
};

Purpose purposeOf(Data const& fan)
{
    switch (getValue(fan, &Data::getFanType).value_or(fanTypeEnum::unknown)) {
    case fanTypeEnum::processor: return {22, "Processor. "};
    case fanTypeEnum::chassis: return {11, "Chassis. "};
    case fanTypeEnum::powerSupplyBays: return {9, "Power Supply Bays. "};
    case fanTypeEnum::memoryBoard: return {6, "Memory Board. "};
    case fanTypeEnum::softwareDefined: return {31, "Software Defined. "};
    default: return {0, "Unknown. "};
    }
}

} // namespace

Fan::Fan(Data const& given)
    : PluggedDevice({.kind = "Fan",
                     .number = getValue(given, &Data::getFanID).value_or(0),
                     .name = getValue(given, &Data::getFanName).value_or(""),
                     .purpose = std::string(" provides cooling for ") + purposeOf(given).text,
                     .location = getValue(given, &Data::getPhysLoc).value_or(BMC_physloc_NULL),
                     .identity = BMC_physloc_NULL,
                     .redundancyGroup = getValue(given, &Data::getFanRedundancyGroupId),
                     .hotPluggable = getValue(given, &Data::fanHotPluggable),
                     .absent = static_cast<int>(fanStatusEnum::notPresent)},
                    [given] { return given.liveState(); }),
      data(given)
{
}

uint16_t Fan::fanType() const
{
    return purposeOf(data).fanType;
}

bool Fan::coolsProcessor() const
{
    return getValue(data, &Data::getFanType) == fanTypeEnum::processor;
}

std::optional<int> Fan::speed() const
{
    return getValue(data, &Data::getFanSpeed);
}

std::optional<int> Fan::percentSpeed() const
{
    constexpr float limit = 1e9; // an int holds it
    auto const percent = getValue(data, &Data::getFanPercentSpeed);
    return percent ? std::optional(static_cast<int>(std::clamp(*percent, -limit, limit))) : std::nullopt;
}

} // namespace ZMV
