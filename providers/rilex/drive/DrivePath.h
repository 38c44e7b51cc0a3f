#pragma once

#include "Drive.h"

namespace ZMV {

// A connection of a drive to its controller, as it was when it was first seen.
struct DrivePath {
    std::shared_ptr<Drive const> drive;
    RilexPhysicalPath path;
    size_t index; // among those of the drive

    // "XY100-9XF04LQ:0"; without a serial number "1I:2:5:0".
    std::string id() const { return drive->identifier(path.getPort() + ':') + ':' + std::to_string(index); }
};

} // namespace ZMV
