#pragma once

#include "Alert.h"
#include "SasHbaMRA.h"

namespace ZMV {

// Returns the event number of the alert that is sent when a device changes to this status, or std::nullopt if no alert
// is sent. The texts of the alerts are in common/catalogues/events.inc.
std::optional<int> getAlertEvent(SasCondition adapterStatus);
std::optional<int> getAlertEvent(SasLogDrvStatus status);
std::optional<int> getAlertEvent(SasDriveStatus status);
std::optional<int> getAlertEvent(SasPowerStatus status);
std::optional<int> getAlertEvent(SasFanStatus status);
std::optional<int> getAlertEvent(SasTempSensorStatus status);

inline constexpr AlertClass sasIndication = {"ZMV_SASIndication", 0};

} // namespace ZMV
