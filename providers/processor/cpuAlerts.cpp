#include "cpuAlerts.h"

namespace ZMV {

std::optional<CPUEvent> findEventForStatus(operationalStatus status)
{
    switch (status) {
    case operationalStatus::error: return cpuFailed;
    case operationalStatus::stopped: return cpuDisabled;
    case operationalStatus::predictedFailure: return cpuFailurePredicted;
    default: return std::nullopt;
    }
}

Alert makeCpuAlert(CPUEvent event, Processor const& processor, std::string const& path)
{
    auto const number = std::to_string(processor.number);
    Alert alert = {.alertClass = cpuIndication, .event = event, .suffix = number, .element = path};
    if (event == cpuFailurePredicted)
        alert.trap = makeTrap(1001, 12,
                              {{"tlvSeCpuSlot", processor.location.bytes[2], ".1.2.2.1.1.2." + number},
                               {"tlvSeCpuSocketNumber", 0, ".1.2.2.1.1.9." + number}});
    return alert;
}

} // namespace ZMV
