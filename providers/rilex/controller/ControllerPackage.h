#pragma once

#include "elements.h"

namespace ZMV {

// Base class of two CIM classes that describe a controller as a physical part, with its model and serial number.
// ZMV_VZPhysicalPackage is associated with the array system, ZMV_VZArrayControllerPhysicalPackage with the array
// controller.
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
