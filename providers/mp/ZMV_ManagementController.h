#pragma once

#include "Element.h"
#include "ManagementProcessor.h"

#include <memory>

namespace ZMV {

// The device that the management processor is for the host.
class ZMV_ManagementController final : public DeviceElement {
public:
    ZMV_ManagementController(Publisher const& publisher, std::shared_ptr<ManagementProcessor> const& processor)
        : DeviceElement(publisher, "ZMV_ManagementController", processor->id("ZMV_ManagementController")),
          _processor(processor)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<ManagementProcessor> const _processor;
};

} // namespace ZMV
