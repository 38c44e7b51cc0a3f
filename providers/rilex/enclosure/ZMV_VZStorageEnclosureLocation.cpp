#include "ZMV_VZStorageEnclosureLocation.h"

namespace ZMV {

namespace {

char const* nameOf(Connector connector)
{
    switch (connector) {
    case Connector::internal: return "Internal";
    case Connector::external: return "External";
    case Connector::unknown: break;
    }
    return "Unknown";
}

} // namespace

void ZMV_VZStorageEnclosureLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t connector = 19;
    auto const enclosure = _enclosure->now();
    addSameValue(instance, {"Caption", "Description", "ElementName"}, placeOf(enclosure));
    instance.addProperty("ElementLocationTag", nameOf(connectorOf(enclosure)));
    instance.addProperty("ElementLocationTagDesc", connector);
}

} // namespace ZMV
