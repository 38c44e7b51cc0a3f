// The values of the CIM property "OperationalStatus", and functions that combine the statuses of several elements.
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
    operationalStatus serverStatus; // the similar status by which updateWorst() replaces this status
    int badness;                    // greater for a worse status; compared by getWorseStatus()
};

// The index of each entry is the number of the status.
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

// Returns the entry of statusRules for a status, or null if the number of the status is invalid.
inline StatusRules const* findRules(operationalStatus status)
{
    auto const number = static_cast<unsigned>(status);
    return number < std::size(statusRules) ? &statusRules[number] : nullptr;
}

inline int getBadness(operationalStatus status)
{
    auto const* rules = findRules(status);
    return rules ? rules->badness : 0;
}

} // namespace detail

inline operationalStatus opstatusFromUint16(unsigned short number)
{
    auto const status = static_cast<operationalStatus>(number);
    return detail::findRules(status) ? status : operationalStatus::unknown;
}

// Returns the worse of two statuses, or the first status if both are equally bad. The order from the worst to the best
// is: non-recoverable error, error, predicted failure, degraded, stopped, unknown, OK. Every other status is as bad as
// one of these. To calculate the status of a group, start with `ok` and call this function for each member.
inline operationalStatus getWorseStatus(operationalStatus first, operationalStatus second)
{
    return detail::getBadness(second) > detail::getBadness(first) ? second : first;
}

// Returns the worse of two statuses. To calculate the status of the complete server, start with `ok` and call this
// function for each area, such as cooling, with the status of the area as `next`.
//
// There are two differences from getWorseStatus(): OK counts as worse than unknown, and some values of `next` are first
// replaced by a similar status, for example "predicted failure" by "error". An invalid `next` is treated as OK.
inline operationalStatus updateWorst(operationalStatus current, operationalStatus next)
{
    using enum operationalStatus;
    auto const* rules = detail::findRules(next);
    auto const simplified = rules ? rules->serverStatus : ok;
    for (auto const status : {nonRecoverableError, error, degraded, stopped, ok, unknown})
        if (status == current || status == simplified)
            return status;
    return other;
}

inline std::string opstatusToString(operationalStatus status)
{
    auto const* rules = detail::findRules(status);
    return rules ? rules->text : "Unknown operationalStatus value " + std::to_string(static_cast<int>(status));
}

} // namespace ZMV
