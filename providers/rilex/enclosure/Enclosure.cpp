#include "Enclosure.h"

namespace ZMV {

std::string placeOf(RilexEnclosure const& enclosure)
{
    return pathsToUserStr(enclosure.getPaths(), -1);
}

Connector connectorOf(RilexEnclosure const& enclosure)
{
    auto const ports = pathsToPortStr(enclosure.getPaths());
    if (ports.find('I') != std::string::npos)
        return Connector::internal;
    return ports.find_first_of("EX") != std::string::npos ? Connector::external : Connector::unknown;
}

} // namespace ZMV
