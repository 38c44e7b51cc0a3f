// How to read the BMC's sensor data records and the states that their sensors report.
#pragma once

#include "orbmc.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>

// Values of the records' fields.
enum : uint8_t { sdrFull = 1, sdrCompact = 2, sdrEntityAssociation = 8 };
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

// Whether the sensor gives a number beside its states.
inline bool isAnalog(SDR_entry_t const& sensor)
{
    return (sensor.units1 & 0xC0) != 0xC0;
}

// What a sensor reports when one of the mask's bits is set.
template <class State>
struct MaskRule {
    uint16_t mask;
    State state;
};

template <class State, size_t size>
std::optional<State> firstMatch(MaskRule<State> const (&rules)[size], uint16_t maskedStates)
{
    auto const* rule = std::find_if(rules, rules + size, [&](auto const& r) { return r.mask & maskedStates; });
    return rule == rules + size ? std::nullopt : std::optional(rule->state);
}
