#pragma once

#include "elements.h"

namespace ZMV {

// The slot of an array system.
class ZMV_VZArraySystemLocation final : public LocationElement {
public:
    ZMV_VZArraySystemLocation(Publisher const& publisher, Controller const& controller)
        : LocationElement(publisher, "ZMV_VZArraySystemLocation", controller.locationId(),
                          std::to_string(controller.isInSlot() ? controller.location().bytes[2] : controller.index)),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
