#include "ZMV_EthernetControllerLocation.h"

#include "Location.h"
#include "ZMVPhysloc.h"

namespace ZMV {

namespace {

using Adapter = EthernetAdapterDataObject;

std::string positionWord(NetworkAdapter const& adapter)
{
    auto const place = adapter.kindOfPlace();
    if (!place)
        return "UNKNOWN-" + std::to_string(adapter.number);
    switch (*place) {
    case ZMVPhysloc::inSlot: return "PCISLOT";
    case ZMVPhysloc::embedded: return "EMBEDDED ETHERNET";
    default: return "UNKNOWN PHYSICAL LOCATION";
    }
}

// "2 port controller: " and what its last port is.
std::string nameOf(Adapter const& record)
{
    auto const& ports = record.ports;
    auto const product = ports.empty() ? std::nullopt : getValue(ports.back(), &EthernetPort::getPortPciProductStr);
    return std::to_string(ports.size()) + " port controller: " + product.value_or("");
}

} // namespace

ZMV_EthernetControllerLocation::ZMV_EthernetControllerLocation(Publisher const& publisher,
                                                               std::shared_ptr<NetworkAdapter const> const& adapter)
    : LocationElement(
          publisher, "ZMV_EthernetControllerLocation", positionWord(*adapter),
          getValue(adapter->record, &Adapter::getPhysLocStr).value_or("unknown-" + std::to_string(adapter->number))),
      _adapter(adapter)
{
}

void ZMV_EthernetControllerLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t slot = 23, systemBoard = 18;
    auto const location = getValue(_adapter->record, &Adapter::getPhysLoc).value_or(BMC_physloc_NULL);
    auto const text = ZMVPhysloc::physlocToHWLocation(location);
    auto const place = _adapter->kindOfPlace();
    if (place == ZMVPhysloc::inSlot)
        instance.addProperty("ElementLocationTagDesc", slot);
    if (place == ZMVPhysloc::embedded)
        instance.addProperty("ElementLocationTagDesc", systemBoard);
    addSameValue(instance, {"Caption", "Description"},
                 (place == ZMVPhysloc::inSlot ? "Ethernet Controller in " : "") + text);
    instance.addProperty("ElementLocationTag", text);
    instance.addProperty("ElementName", nameOf(_adapter->record));
    addLocationInformation(instance, location, _logger);
}

} // namespace ZMV
