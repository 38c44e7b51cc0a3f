#pragma once

#include "Alert.h"
#include "Processor.h"

namespace ZMV {

enum CPUEvent : int { cpuFailed = 1, cpuDisabled = 2, cpuFailurePredicted = 3 };

// Returns the event that is reported when a processor changes to this status. Returns std::nullopt if there is no alert
// for this status.
std::optional<CPUEvent> findEventForStatus(operationalStatus status);

inline constexpr AlertClass cpuIndication = {"ZMV_CPUIndication", 5};

Alert makeCpuAlert(CPUEvent event, Processor const& processor, std::string const& path);

} // namespace ZMV
