#include "Drive.h"

#include <cctype>

namespace ZMV {

std::string stripWhitespace(std::string const& text)
{
    auto stripped = text;
    std::erase_if(stripped, [](unsigned char character) { return std::isspace(character); });
    return stripped;
}

std::string placeOf(RilexPhysicalDisk const& drive)
{
    return pathsToUserStr(drive.getPaths(), drive.getBay());
}

std::string Drive::identifier(std::string const& prefix) const
{
    if (first.getSerialNumber().empty())
        return prefix + first.identity().place;
    return stripWhitespace(first.getModel()) + '-' + stripWhitespace(first.getSerialNumber());
}

} // namespace ZMV
