#include "ZMV_VZDiskDriveFirmware.h"

namespace ZMV {

void ZMV_VZDiskDriveFirmware::addVersionProperties(CmpiCpp::CmpiInstance& instance,
                                                   RilexPhysicalDisk const& drive) const
{
    if (!drive.getFirmWareRevision().empty())
        addVersion(instance, drive.getFirmWareRevision());
}

} // namespace ZMV
