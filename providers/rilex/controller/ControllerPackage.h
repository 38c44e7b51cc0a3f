#pragma once

#include "elements.h"

namespace ZMV {

// A controller as a part that can be touched. It is published twice: as that of its array system, and as its own.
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
