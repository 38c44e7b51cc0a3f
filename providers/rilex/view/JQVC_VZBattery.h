/*
 * Represents the battery of a controller in the view. It holds only a reference to the Controller,
 * which must therefore outlive the element.
 */
#pragma once

#include "Element.h"
#include "view.h"

namespace ZMV {

class JQVC_VZBattery final : public DeviceElement {
public:
    JQVC_VZBattery(Publisher const& publisher, Controller const& controller)
        : DeviceElement(publisher, "JQVC_VZBattery", "Battery on " + makeViewName(controller)), _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
