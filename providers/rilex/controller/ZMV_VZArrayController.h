#pragma once

#include "elements.h"

namespace ZMV {

// Describes the controller hardware, including its cache and its battery.
class ZMV_VZArrayController final : public NamedElement {
public:
    ZMV_VZArrayController(Publisher const& publisher, Controller const& controller)
        : NamedElement(publisher, "ZMV_VZArrayController", controller.uniqueId), _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
