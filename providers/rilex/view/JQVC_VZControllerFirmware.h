/*
 * Defines a view element whose identifier joins a fixed prefix to makeViewName(), for example
 * "VRT:Rilex Controller JQVZ1" for the controller with index 1.
 */
#pragma once

#include "Element.h"
#include "view.h"

namespace ZMV {

class JQVC_VZControllerFirmware final : public IdentifiedElement {
public:
    JQVC_VZControllerFirmware(Publisher const& publisher, Controller const& controller)
        : IdentifiedElement(publisher, "JQVC_VZControllerFirmware", "VRT:Rilex Controller " + makeViewName(controller)),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    // Held by reference, so the controller must outlive this element.
    Controller const& _controller;
};

} // namespace ZMV
