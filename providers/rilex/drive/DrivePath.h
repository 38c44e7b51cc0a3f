#pragma once

#include "Drive.h"

namespace ZMV {

// A connection between a drive and its controller.
struct DrivePath {
    std::shared_ptr<Drive const> drive;
    size_t index; // the position of this connection in drive->paths

    // Returns the identifier of the drive and the index, for example "XY100-9XF04LQ:0". If no serial number identifies
    // the drive, returns the port, the box, the bay and the index, for example "1I:2:5:0".
    std::string makeId() const
    {
        return drive->makeIdentifier(drive->paths[index].getPort() + ':') + ':' + std::to_string(index);
    }

    RilexPhysicalPathStatusEnum getStatus() const
    {
        return drive->isStatusKnown() ? drive->paths[index].getStatus() : RilexPhysicalPathStatusEnum::unknown;
    }
};

} // namespace ZMV
