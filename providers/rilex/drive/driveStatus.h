#pragma once

#include "RilexPhysicalDisk.h"
#include "elements.h"

namespace ZMV {

using DriveStatusMeaning = StatusMeaning<RilexPhysicalDiskStatusEnum>;

// Returns the status values that are published for the drive itself. Its storage space can have different values.
DriveStatusMeaning getDriveStatusMeaning(RilexPhysicalDisk const& drive);
// Returns the status values that are published for the storage space on a drive.
DriveStatusMeaning getExtentStatusMeaning(RilexPhysicalDiskStatusEnum status);

// Returns true if the controller of the drive can check whether drive carriers are authentic.
inline bool supportsCarrierAuthentication(RilexPhysicalDisk const& drive)
{
    return drive.getTallowCarrierAuthStatus() != RilexPhysicalDiskAuthStatusEnum::notSupported;
}

} // namespace ZMV
