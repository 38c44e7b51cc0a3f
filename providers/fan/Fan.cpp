/*
 * Turns a fan's hardware record into the attributes that PluggedDevice needs, and answers
 * questions about the fan's type and speed. The constructor reads the attributes from the record
 * once and keeps a copy of the record in `data`. The other functions query that copy at each call.
 * Values that the record can't supply become a default or std::nullopt.
 */
#include "Fan.h"

#include <algorithm>

namespace ZMV {

namespace {

using Data = FanMRADataObject;

// Describes what a fan cools.
struct Purpose {
    uint16_t fanType; // value of the CIM property "FanType"
    char const* text; // completes the sentence "... provides cooling for "
};

// An unknown type and a type without a case of its own both give 0 and "Unknown. ". The texts end
// with a period and a space because they finish a sentence: a processor fan gets " provides
// cooling for Processor. ".
Purpose getPurpose(Data const& fan)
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

// The lambda copies the record because it is called after the constructor's argument may be gone.
// It can't use `data` instead, as the base class is initialized before that member.
Fan::Fan(Data const& record)
    : PluggedDevice({.kind = "Fan",
                     .number = getValue(record, &Data::getFanID).value_or(0),
                     .name = getValue(record, &Data::getFanName).value_or(""),
                     .purpose = std::string(" provides cooling for ") + getPurpose(record).text,
                     .location = getValue(record, &Data::getPhysLoc).value_or(BMC_physloc_NULL),
                     .identity = BMC_physloc_NULL,
                     .redundancyGroup = getValue(record, &Data::getFanRedundancyGroupId),
                     .hotPluggable = getValue(record, &Data::fanHotPluggable),
                     .absentStatus = static_cast<int>(fanStatusEnum::notPresent)},
                    [record] { return record.readLiveState(); }),
      data(record)
{
}

uint16_t Fan::getCimFanType() const
{
    return getPurpose(data).fanType;
}

bool Fan::isProcessorFan() const
{
    // An empty optional never equals a value, so a fan of unknown type isn't a processor fan.
    return getValue(data, &Data::getFanType) == fanTypeEnum::processor;
}

std::optional<int> Fan::readSpeedInRpm() const
{
    return getValue(data, &Data::getFanSpeed);
}

std::optional<int> Fan::readSpeedInPercent() const
{
    constexpr float limit = 1e9; // prevents an overflow when the value is converted to int
    // The conversion drops the fraction: 45.7 becomes 45. A missing value stays std::nullopt and
    // isn't reported as 0.
    auto const percent = getValue(data, &Data::getFanPercentSpeed);
    return percent ? std::optional(static_cast<int>(std::clamp(*percent, -limit, limit))) : std::nullopt;
}

} // namespace ZMV
