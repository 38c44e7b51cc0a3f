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

    // Raises an alert when the processor fails, is disabled, or is predicted to fail.
    void manageDynamic(Pass& pass) override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Processor const> const _processor;
    operationalStatus _previousStatus = operationalStatus::ok; // in the last pass with alerts enabled
};

} // namespace ZMV
