#pragma once

#include "Device.h"

namespace ZMV {

class Drive : public Device<RilexPhysicalDisk, &RilexState::drives> {
public:
    using Device::Device;

    // "XY100-9XF04LQ"; without a serial number the drive's place, which some classes let begin with more: "2:5".
    std::string identifier(std::string const& prefix = "") const;
    std::string deviceId() const { return identifier(std::to_string(controller.index) + '-'); }

    // Its connections as the last pass found them. Each has a target port, which it keeps when it is lost.
    std::vector<RilexPhysicalPath> paths;
};

// "Port: 1I Box: 1 Bay: 3"
std::string placeOf(RilexPhysicalDisk const& drive);

} // namespace ZMV
