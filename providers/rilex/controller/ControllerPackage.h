#pragma once

#include "elements.h"

namespace ZMV {

// A controller as a part that can be touched. It is published twice.
class ControllerPackage : public PhysicalElement {
protected:
    ControllerPackage(Publisher const& by, char const* className, Controller const& controller)
        : PhysicalElement(by, className, controller.uniqueId), _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

class ZMV_VZPhysicalPackage final : public ControllerPackage {
public:
    ZMV_VZPhysicalPackage(Publisher const& by, Controller const& controller)
        : ControllerPackage(by, "ZMV_VZPhysicalPackage", controller)
    {
    }
};

class ZMV_VZArrayControllerPhysicalPackage final : public ControllerPackage {
public:
    ZMV_VZArrayControllerPhysicalPackage(Publisher const& by, Controller const& controller)
        : ControllerPackage(by, "ZMV_VZArrayControllerPhysicalPackage", controller)
    {
    }
};

} // namespace ZMV
