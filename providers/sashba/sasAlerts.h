#pragma once

#include "Alert.h"
#include "SasHbaMRA.h"

namespace ZMV {

// The event that tells of a status; none for a status that is not worth one.
std::optional<int> eventOf(SasCondition adapterStatus);
std::optional<int> eventOf(SasLogDrvStatus status);
std::optional<int> eventOf(SasDriveStatus status);
std::optional<int> eventOf(SasPowerStatus status);
std::optional<int> eventOf(SasFanStatus status);
std::optional<int> eventOf(SasTempSensorStatus status);

inline constexpr AlertClass sasIndication = {"ZMV_SASIndication", 0};

} // namespace ZMV
