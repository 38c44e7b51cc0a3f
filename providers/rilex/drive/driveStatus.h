#pragma once

#include "RilexPhysicalDisk.h"
#include "elements.h"

namespace ZMV {

using DriveMeaning = StatusMeaning<RilexPhysicalDiskStatusEnum>;

// What the status of a drive means for the drive itself, and for the space on it.
DriveMeaning driveMeaning(RilexPhysicalDisk const& drive);
DriveMeaning extentMeaning(RilexPhysicalDiskStatusEnum status);

// Whether its controller authenticates the carriers of drives.
inline bool hasCarrierStatus(RilexPhysicalDisk const& drive)
{
    return drive.getTallowCarrierAuthStatus() != RilexPhysicalDiskAuthStatusEnum::notSupported;
}

} // namespace ZMV
