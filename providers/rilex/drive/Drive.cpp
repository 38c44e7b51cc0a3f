#include "Drive.h"

namespace ZMV {

std::string placeOf(RilexPhysicalDisk const& drive)
{
    return pathsToUserStr(drive.getPaths(), drive.getBay());
}

std::string Drive::identifier(std::string const& prefix) const
{
    auto const [serialNumber, place] = first.identity();
    return serialNumber.empty() ? prefix + place : withoutBlanks(first.getModel()) + '-' + serialNumber;
}

} // namespace ZMV
