// The CIM OperationalStatus of an element, and what follows from it for a group of elements.
#pragma once

#include <cstdint>
#include <string>

namespace ZMV {

enum class operationalStatus : int {
    unknown = 0,
    other = 1,
    ok = 2,
    degraded = 3,
    stressed = 4,
    predictedFailure = 5,
    error = 6,
    nonRecoverableError = 7,
    starting = 8,
    stopping = 9,
    stopped = 10,
    inService = 11,
    noContact = 12,
    lostCommunication = 13,
    aborted = 14,
    dormant = 15,
    supportingEntityInError = 16,
    complete = 17,
    powerMode = 18
};

namespace detail {

struct StatusRules {
    char const* text;
    uint16_t healthState;
    operationalStatus foldsTo;
    int badness; // of a member for its group; 0: as good as OK
};

inline constexpr StatusRules statusRules[] = {
    {"Unknown", 0, operationalStatus::unknown, 1},
    {"Other", 0, operationalStatus::other, 0},
    {"OK", 5, operationalStatus::ok, 0},
    {"Degraded", 10, operationalStatus::degraded, 3},
    {"Stressed", 10, operationalStatus::degraded, 3},
    {"Predicted failure", 20, operationalStatus::error, 4},
    {"Error", 20, operationalStatus::error, 5},
    {"Non-recoverable error", 30, operationalStatus::nonRecoverableError, 6},
    {"Starting", 5, operationalStatus::other, 0},
    {"Stopping", 5, operationalStatus::other, 0},
    {"Stopped", 10, operationalStatus::stopped, 2},
    {"In service", 10, operationalStatus::stopped, 2},
    {"No contact", 0, operationalStatus::unknown, 1},
    {"Lost communication", 30, operationalStatus::nonRecoverableError, 6},
    {"Aborted", 20, operationalStatus::error, 5},
    {"Dormant", 5, operationalStatus::other, 0},
    {"Supporting entity in error", 20, operationalStatus::error, 5},
    {"Complete", 5, operationalStatus::ok, 0},
    {"Power mode", 5, operationalStatus::other, 0},
};

// Null for a number that is no status.
inline StatusRules const* rulesOf(operationalStatus status)
{
    auto const number = static_cast<unsigned>(status);
    return number < std::size(statusRules) ? &statusRules[number] : nullptr;
}

inline int badnessOf(operationalStatus status)
{
    auto const* rules = rulesOf(status);
    return rules ? rules->badness : 0;
}

} // namespace detail

inline operationalStatus opstatusFromUint16(unsigned short number)
{
    auto const status = static_cast<operationalStatus>(number);
    return detail::rulesOf(status) ? status : operationalStatus::unknown;
}

// The status of a group is that of its worst member: start with ok and add each member's. One that is unknown hides
// only those that are well.
inline operationalStatus worse(operationalStatus soFar, operationalStatus next)
{
    return detail::badnessOf(next) > detail::badnessOf(soFar) ? next : soFar;
}

// Only for the server over all its groups: takes "unknown" for better than "OK". The next status is folded, and counts
// as ok when it is none.
inline operationalStatus updateWorst(operationalStatus current, operationalStatus next)
{
    using enum operationalStatus;
    auto const* rules = detail::rulesOf(next);
    auto const folded = rules ? rules->foldsTo : ok;
    for (auto const status : {nonRecoverableError, error, degraded, stopped, ok, unknown})
        if (status == current || status == folded)
            return status;
    return other;
}

inline std::string opstatusToString(operationalStatus status)
{
    auto const* rules = detail::rulesOf(status);
    return rules ? rules->text : "Unknown operationalStatus value " + std::to_string(static_cast<int>(status));
}

} // namespace ZMV
