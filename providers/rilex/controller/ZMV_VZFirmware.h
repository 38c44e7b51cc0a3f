/*
 * Ties a firmware element to its controller through a key built from the controller's index.
 */
#pragma once

#include "elements.h"

namespace ZMV {

// The firmware of a controller.
class ZMV_VZFirmware final : public IdentifiedElement {
public:
    // The key leaves out the version, so it survives a firmware update.
    ZMV_VZFirmware(Publisher const& publisher, Controller const& controller)
        : IdentifiedElement(publisher, "ZMV_VZFirmware", "VRT:ZMV_VZFirmware-" + std::to_string(controller.index)),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
