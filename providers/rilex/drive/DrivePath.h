#pragma once

#include "Drive.h"

namespace ZMV {

// A connection of a drive to its controller.
struct DrivePath {
    std::shared_ptr<Drive const> drive;
    size_t index; // among those of the drive

    // "XY100-9XF04LQ:0"; without a serial number "1I:2:5:0".
    std::string id() const
    {
        return drive->identifier(drive->paths[index].getPort() + ':') + ':' + std::to_string(index);
    }

    RilexPhysicalPathStatusEnum status() const
    {
        return drive->isStateKnown() ? drive->paths[index].getStatus() : RilexPhysicalPathStatusEnum::unknown;
    }
};

} // namespace ZMV
