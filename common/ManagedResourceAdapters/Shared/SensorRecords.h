// Helpers that interpret the BMC's sensor data records and the states that sensors report.
#pragma once

#include "orbmc.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>

// Values of SDR_entry_t::recordType and SDR_other_t::recordType.
enum : uint8_t { sdrFull = 1, sdrCompact = 2, sdrEntityAssociation = 8 };
// Values of SDR_entry_t::eventReadingType.
enum : uint8_t {
    readingUnspecified = 0x00,
    readingThreshold = 0x01,
    readingLimit = 0x05,
    readingPerformance = 0x06,
    readingSeverity = 0x07,
    readingAvailability = 0x0A,
    readingRedundancy = 0x0B,
    readingSensorSpecific = 0x6F
};

inline bool isSensorRecord(SDR_entry_t const& sensor)
{
    return sensor.recordType == sdrFull || sensor.recordType == sdrCompact;
}

// Returns whether the sensor reports a number in addition to its states.
inline bool isAnalogSensor(SDR_entry_t const& sensor)
{
    return (sensor.units1 & 0xC0) != 0xC0;
}

// A rule that converts the state bits of a sensor to a `State`. The rule matches if at least one bit of the mask is
// set.
template <class State>
struct MaskRule {
    uint16_t mask;
    State state;
};

// Returns the state of the first rule that matches, or std::nullopt if no rule matches.
template <class State, size_t size>
std::optional<State> decodeState(MaskRule<State> const (&rules)[size], uint16_t maskedStates)
{
    auto const* rule = std::find_if(rules, rules + size, [&](auto const& r) { return r.mask & maskedStates; });
    return rule == rules + size ? std::nullopt : std::optional(rule->state);
}
