#pragma once

#include "Device.h"

namespace ZMV {

class Drive : public Device<RilexPhysicalDisk, &RilexState::drives> {
public:
    using Device::Device;

    // Returns the model and the serial number, for example "XY100-9XF04LQ". If no serial number identifies the drive,
    // returns `prefixForLocation`, followed by the numbers of the box and the bay, for example "2:5".
    std::string makeIdentifier(std::string const& prefixForLocation = "") const;
    // Returns, for example, "XY100-9XF04LQ". If no serial number identifies the drive, returns the numbers of the
    // controller, the box and the bay, for example "1-2:5".
    std::string makeDeviceId() const { return makeIdentifier(std::to_string(controller.index) + '-'); }

    // The drive's connections to the controller, as of the last pass. Lost connections stay in the list, because the
    // drive ports that belong to them stay published.
    std::vector<RilexPhysicalPath> paths;
};

// Returns, for example, "Port: 1I Box: 1 Bay: 3".
std::string describeLocation(RilexPhysicalDisk const& drive);

} // namespace ZMV
