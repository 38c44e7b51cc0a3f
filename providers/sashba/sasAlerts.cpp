/*
 * Translates the status of each kind of device into an event number. The type of the argument
 * selects the overload, and each kind has its own numbers, so an event also tells which kind of
 * device changed. The functions look only at the new status and not at the previous one.
 */
#include "sasAlerts.h"

namespace ZMV {

std::optional<int> getAlertEvent(SasCondition adapterStatus)
{
    switch (adapterStatus) {
    case SasCondition::ok: return 1;
    case SasCondition::failed: return 2;
    default: return std::nullopt;
    }
}

std::optional<int> getAlertEvent(SasLogDrvStatus status)
{
    switch (status) {
    case SasLogDrvStatus::ok: return 101;
    case SasLogDrvStatus::failed:
    // A missing volume is reported with the same event as a failed one.
    case SasLogDrvStatus::missing: return 102;
    case SasLogDrvStatus::degraded:
    // A change from degraded to rebuilding gives the same number, 103, again.
    case SasLogDrvStatus::rebuilding: return 103;
    default: return std::nullopt;
    }
}

std::optional<int> getAlertEvent(SasDriveStatus status)
{
    switch (status) {
    case SasDriveStatus::ok: return 201;
    case SasDriveStatus::failurePredicted: return 204;
    case SasDriveStatus::wornOut: return 401;
    case SasDriveStatus::notAuthentic: return 402;
    // These must be listed, because the default of this switch sends an alert, unlike in the other
    // overloads. A status that is added to the enumeration gives 202 unless it gets its own case.
    case SasDriveStatus::other:
    case SasDriveStatus::wornOutGone:
    case SasDriveStatus::notAuthenticGone: return std::nullopt;
    default: return 202; // failed, unidentified, okGone, failurePredictedGone, unidentifiedGone or failedGone
    }
}

std::optional<int> getAlertEvent(SasPowerStatus status)
{
    switch (status) {
    case SasPowerStatus::notRedundant: return 301;
    case SasPowerStatus::redundant: return 302;
    case SasPowerStatus::degraded: return 303;
    default: return std::nullopt;
    }
}

std::optional<int> getAlertEvent(SasFanStatus status)
{
    switch (status) {
    case SasFanStatus::ok: return 304;
    case SasFanStatus::degraded: return 305;
    case SasFanStatus::failed: return 306;
    default: return std::nullopt;
    }
}

std::optional<int> getAlertEvent(SasTempSensorStatus status)
{
    switch (status) {
    case SasTempSensorStatus::ok: return 307;
    case SasTempSensorStatus::warning: return 308;
    case SasTempSensorStatus::critical: return 309;
    default: return std::nullopt;
    }
}

} // namespace ZMV
