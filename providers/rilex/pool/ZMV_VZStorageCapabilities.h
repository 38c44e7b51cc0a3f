#pragma once

#include "Pool.h"

namespace ZMV {

// Describes how redundant the volumes of a pool can be.
class ZMV_VZStorageCapabilities final : public IdentifiedElement {
public:
    ZMV_VZStorageCapabilities(Publisher const& publisher, Controller const& controller, std::string arrayName)
        : IdentifiedElement(publisher, "ZMV_VZStorageCapabilities",
                            makePoolId("ZMV_VZStorageCapabilities", controller, arrayName)),
          _controller(controller),
          _arrayName(std::move(arrayName))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
    std::string const _arrayName; // empty for the primordial pool
};

} // namespace ZMV
