/*
 * Describes where a controller sits, numbered by byte 2 of its location if it is in a slot and by
 * its index otherwise.
 */
#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_VZArraySystemLocation final : public LocationElement {
public:
    ZMV_VZArraySystemLocation(Publisher const& publisher, Controller const& controller)
        : LocationElement(publisher, "ZMV_VZArraySystemLocation", controller.getLocationId(),
                          std::to_string(controller.isInSlot() ? controller.getLocation().bytes[2] : controller.index)),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    // Not owned, so the controller must outlive this element.
    Controller const& _controller;
};

} // namespace ZMV
