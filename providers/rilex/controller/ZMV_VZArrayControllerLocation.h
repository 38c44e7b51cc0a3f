#pragma once

#include "Location.h"
#include "elements.h"

namespace ZMV {

// Describes the slot or the onboard position of a controller.
class ZMV_VZArrayControllerLocation final : public LocationElement {
public:
    ZMV_VZArrayControllerLocation(Publisher const& publisher, Controller const& controller)
        : LocationElement(publisher, "ZMV_VZArrayControllerLocation", controller.getLocationId(),
                          formatLocation(controller.getLocation())),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
