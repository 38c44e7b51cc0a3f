#pragma once

#include "elements.h"

namespace ZMV {

// A controller as the device that drives the ports to its drives.
class ZMV_VZPortController final : public ArrayDevice {
public:
    ZMV_VZPortController(Publisher const& publisher, Controller const& controller)
        : ArrayDevice(publisher, "ZMV_VZPortController", controller, controller.serialNumber()), _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
