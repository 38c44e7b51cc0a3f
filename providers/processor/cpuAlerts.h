#pragma once

#include "Alert.h"
#include "Processor.h"

namespace ZMV {

enum CPUEvent : int { cpuFailed = 1, cpuDisabled = 2, cpuFailurePredicted = 3 };

// What a processor of this status has to report.
std::optional<CPUEvent> eventOf(operationalStatus status);

inline constexpr AlertClass cpuIndication = {"ZMV_CPUIndication", 5};

Alert cpuAlert(CPUEvent event, Processor const& processor, std::string const& path);

} // namespace ZMV
