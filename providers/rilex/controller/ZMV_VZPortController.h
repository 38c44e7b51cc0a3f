#pragma once

#include "elements.h"

namespace ZMV {

// The part of a controller that operates its SAS ports.
class ZMV_VZPortController final : public ArrayDevice {
public:
    ZMV_VZPortController(Publisher const& publisher, Controller const& controller)
        : ArrayDevice(publisher, "ZMV_VZPortController", controller, controller.getSerialNumber()),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
