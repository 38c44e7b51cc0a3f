#pragma once

#include "elements.h"

namespace ZMV {

// The port through which the server accesses an array system.
class ZMV_VZDAPort final : public ArrayDevice {
public:
    ZMV_VZDAPort(Publisher const& publisher, Controller const& controller)
        : ArrayDevice(publisher, "ZMV_VZDAPort", controller, controller.getSerialNumber()), _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
