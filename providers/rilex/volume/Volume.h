#pragma once

#include "Device.h"

namespace ZMV {

class Volume : public Device<RilexLogicalDisk, &RilexState::volumes> {
public:
    using Device::Device;

    // Returns the serial number. If the volume has none, returns the numbers of the controller and of the volume, for
    // example "1-0".
    std::string makeIdentifier() const
    {
        auto const [serialNumber, place] = initialRecord.getIdentity();
        return serialNumber.empty() ? std::to_string(controller.index) + '-' + place : serialNumber;
    }
};

} // namespace ZMV
