#pragma once

#include "elements.h"

namespace ZMV {

// Base class of the two CIM instances that describe a controller as a physical part, with its model and serial number.
// One of them belongs to the array system, the other to the array controller.
class ControllerPackage : public PhysicalElement {
protected:
    ControllerPackage(Publisher const& publisher, char const* className, Controller const& controller)
        : PhysicalElement(publisher, className, controller.uniqueId), _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
