#pragma once

#include "Element.h"
#include "ManagementProcessor.h"

#include <memory>

namespace ZMV {

// Describes the management processor as a device of the server. ZMV_ManagementProcessor describes the same management
// processor as a separate computer.
class ZMV_ManagementController final : public DeviceElement {
public:
    ZMV_ManagementController(Publisher const& publisher, std::shared_ptr<ManagementProcessor> const& processor)
        : DeviceElement(publisher, "ZMV_ManagementController", processor->makeId("ZMV_ManagementController")),
          _processor(processor)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<ManagementProcessor> const _processor;
};

} // namespace ZMV
