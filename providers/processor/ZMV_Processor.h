#pragma once

#include "Element.h"
#include "Processor.h"

#include <memory>

namespace ZMV {

class ZMV_Processor final : public DeviceElement {
public:
    ZMV_Processor(Publisher const& publisher, std::shared_ptr<Processor const> const& processor)
        : DeviceElement(publisher, "ZMV_Processor", processor->getName()), _processor(processor)
    {
    }

    // Raises an alert if the status of the processor has changed to "error", "stopped" or "predicted failure" since the
    // last pass with alerts enabled.
    void manageDynamic(Pass& pass) override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;
    operationalStatus _previousStatus = operationalStatus::ok; // the status in the last pass with alerts enabled
};

} // namespace ZMV
