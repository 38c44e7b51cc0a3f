#pragma once

#include "Pool.h"

namespace ZMV {

// How redundant the volumes of a pool can be.
class ZMV_VZStorageCapabilities final : public IdentifiedElement {
public:
    ZMV_VZStorageCapabilities(Publisher const& publisher, Controller const& controller, std::string array)
        : IdentifiedElement(publisher, "ZMV_VZStorageCapabilities",
                            poolId("ZMV_VZStorageCapabilities", controller, array)),
          _controller(controller),
          _array(std::move(array))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
    std::string const _array;
};

} // namespace ZMV
