#pragma once

#include "AlertSender.h"
#include "Processor.h"

namespace ZMV {

enum CPUEvent : int { cpuFailed = 1, cpuDisabled = 2, cpuFailurePredicted = 3 };

// What a processor of this status has to report.
std::optional<CPUEvent> eventOf(operationalStatus status);

class ZMV_CPUIndication final : public AlertSender {
public:
    explicit ZMV_CPUIndication(Publisher const& by) : AlertSender(by, "ZMV_CPUIndication", 5) {}

    void sendIndication(CPUEvent event, Processor const& processor, std::string const& path,
                        CmpiCpp::CmpiContext const& context);
};

} // namespace ZMV
