#pragma once

#include "Location.h"
#include "elements.h"

namespace ZMV {

// The place of a controller on its board.
class ZMV_VZArrayControllerLocation final : public LocationElement {
public:
    ZMV_VZArrayControllerLocation(Publisher const& publisher, Controller const& controller)
        : LocationElement(publisher, "ZMV_VZArrayControllerLocation", controller.locationId(),
                          formatLocation(controller.location())),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
