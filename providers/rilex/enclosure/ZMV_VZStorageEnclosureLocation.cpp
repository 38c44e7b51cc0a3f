/*
 * Publishes where an enclosure is attached: the text from describeLocation() serves as caption,
 * description and name, and the connector type becomes a readable tag.
 */
#include "ZMV_VZStorageEnclosureLocation.h"

namespace ZMV {

namespace {

char const* getConnectorName(ConnectorType connector)
{
    switch (connector) {
    case ConnectorType::internal: return "Internal";
    case ConnectorType::external: return "External";
    // Leaves the switch for the common return below, which also covers a value that matches no
    // enumerator.
    case ConnectorType::unknown: break;
    }
    return "Unknown";
}

} // namespace

void ZMV_VZStorageEnclosureLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t connector = 19;
    auto const enclosure = _enclosure->getRecord();
    addSameValue(instance, {"Caption", "Description", "ElementName"}, describeLocation(enclosure));
    instance.addProperty("ElementLocationTag", getConnectorName(getConnectorType(enclosure)));
    instance.addProperty("ElementLocationTagDesc", connector);
}

} // namespace ZMV
