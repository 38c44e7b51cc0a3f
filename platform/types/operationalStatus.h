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
};

inline constexpr StatusRules statusRules[] = {
    {"Unknown", 0, operationalStatus::unknown},
    {"Other", 0, operationalStatus::other},
    {"OK", 5, operationalStatus::ok},
    {"Degraded", 10, operationalStatus::degraded},
    {"Stressed", 10, operationalStatus::degraded},
    {"Predicted failure", 20, operationalStatus::error},
    {"Error", 20, operationalStatus::error},
    {"Non-recoverable error", 30, operationalStatus::nonRecoverableError},
    {"Starting", 5, operationalStatus::other},
    {"Stopping", 5, operationalStatus::other},
    {"Stopped", 10, operationalStatus::stopped},
    {"In service", 10, operationalStatus::stopped},
    {"No contact", 0, operationalStatus::unknown},
    {"Lost communication", 30, operationalStatus::nonRecoverableError},
    {"Aborted", 20, operationalStatus::error},
    {"Dormant", 5, operationalStatus::other},
    {"Supporting entity in error", 20, operationalStatus::error},
    {"Complete", 5, operationalStatus::ok},
    {"Power mode", 5, operationalStatus::other},
};

// Null for a number that is no status.
inline StatusRules const* rulesOf(operationalStatus status)
{
    auto const number = static_cast<unsigned>(status);
    return number < std::size(statusRules) ? &statusRules[number] : nullptr;
}

// Position among the statuses that others fold to, least severe first; -1 for the rest.
inline int severityRank(operationalStatus status)
{
    switch (status) {
    case operationalStatus::other: return 0;
    case operationalStatus::unknown: return 1;
    case operationalStatus::ok: return 2;
    case operationalStatus::stopped: return 3;
    case operationalStatus::degraded: return 4;
    case operationalStatus::error: return 5;
    case operationalStatus::nonRecoverableError: return 6;
    default: return -1;
    }
}

} // namespace detail

inline operationalStatus opstatusFromUint16(unsigned short number)
{
    auto const status = static_cast<operationalStatus>(number);
    return detail::rulesOf(status) ? status : operationalStatus::unknown;
}

// The worse of a group's status so far and its next member's. Start with ok and feed the result back in; only the next
// status is folded, and one that is no status counts as ok.
inline operationalStatus updateWorst(operationalStatus current, operationalStatus next)
{
    auto const* rules = detail::rulesOf(next);
    auto const folded = rules ? rules->foldsTo : operationalStatus::ok;
    return detail::severityRank(current) > detail::severityRank(folded) ? current : folded;
}

// How bad a member is for its group: one that is unknown hides only those that are well. The server and the Fibre
// Channel ports use updateWorst, which takes "unknown" for better than "OK".
inline int badnessOf(operationalStatus status)
{
    switch (status) {
    case operationalStatus::unknown: return 1;
    case operationalStatus::stopped: return 2;
    case operationalStatus::degraded: return 3;
    case operationalStatus::predictedFailure: return 4;
    case operationalStatus::error: return 5;
    default: return 0;
    }
}

inline operationalStatus worse(operationalStatus one, operationalStatus other)
{
    return badnessOf(other) > badnessOf(one) ? other : one;
}

inline std::string opstatusToString(operationalStatus status)
{
    auto const* rules = detail::rulesOf(status);
    return rules ? rules->text : "Unknown operationalStatus value " + std::to_string(static_cast<int>(status));
}

} // namespace ZMV
