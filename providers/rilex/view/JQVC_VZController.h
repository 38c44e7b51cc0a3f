/*
 * Represents a controller in the view, with a name built from a fixed prefix and the view name.
 * The referenced Controller has to outlive it.
 */
#pragma once

#include "Element.h"
#include "view.h"

namespace ZMV {

class JQVC_VZController final : public NamedElement {
public:
    JQVC_VZController(Publisher const& publisher, Controller const& controller)
        : NamedElement(publisher, "JQVC_VZController", "vmwController" + makeViewName(controller)),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
