#include "Enclosure.h"

namespace ZMV {

std::string describeLocation(RilexEnclosure const& enclosure)
{
    return pathsToUserStr(enclosure.getPaths(), -1);
}

ConnectorType getConnectorType(RilexEnclosure const& enclosure)
{
    auto const ports = pathsToPortStr(enclosure.getPaths());
    if (ports.find('I') != std::string::npos)
        return ConnectorType::internal;
    return ports.find_first_of("EX") != std::string::npos ? ConnectorType::external : ConnectorType::unknown;
}

} // namespace ZMV
