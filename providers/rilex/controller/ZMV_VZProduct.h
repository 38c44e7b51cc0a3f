#pragma once

#include "elements.h"

namespace ZMV {

// A controller as it is sold, with the firmware that it has now.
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
