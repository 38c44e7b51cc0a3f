#pragma once

#include "elements.h"

namespace ZMV {

// Describes a controller as a product. The keys include the current firmware version.
class ZMV_VZProduct final : public Element {
public:
    ZMV_VZProduct(Publisher const& publisher, Controller const& controller)
        : Element(publisher, "ZMV_VZProduct"), _controller(controller)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
