#pragma once

#include "Device.h"

namespace ZMV {

class Enclosure : public Device<RilexEnclosure, &RilexState::enclosures> {
public:
    using Device::Device;

    // "1-0": the controller's number and the box.
    std::string id() const
    {
        return std::to_string(controller.index) + '-' + std::to_string(first.getEnclosureBoxNumber());
    }
};

} // namespace ZMV
