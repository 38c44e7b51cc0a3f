/*
 * Builds texts that identify a drive or describe its place.
 */
#include "Drive.h"

namespace ZMV {

std::string describeLocation(RilexPhysicalDisk const& drive)
{
    return pathsToUserStr(drive.getPaths(), drive.getBay());
}

std::string Drive::makeIdentifier(std::string const& prefixForLocation) const
{
    // Uses initialRecord instead of getRecord(), so that a later record cannot change the
    // identifier.
    auto const [serialNumber, place] = initialRecord.getIdentity();
    return serialNumber.empty() ? prefixForLocation + place
                                : removeBlanks(initialRecord.getModel()) + '-' + serialNumber;
}

} // namespace ZMV
