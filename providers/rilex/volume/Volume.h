#pragma once

#include "Device.h"

namespace ZMV {

class Volume : public Device<RilexLogicalDisk, &RilexState::volumes> {
public:
    using Device::Device;

    // Its serial number; without one, the controller's number and its own: "1-0".
    std::string identifier() const
    {
        auto const [serialNumber, place] = first.identity();
        return serialNumber.empty() ? std::to_string(controller.index) + '-' + place : serialNumber;
    }
};

} // namespace ZMV
