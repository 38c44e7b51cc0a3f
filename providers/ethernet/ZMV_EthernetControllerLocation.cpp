/*
 * Describes where an adapter sits, combining the kind of location with the text that ZMVPhysloc
 * makes from the physical location. The name and the ID are fixed in the constructor, whereas
 * addProperties() reads the adapter's record again on each call. Values that can't be read are
 * replaced by fallbacks.
 */
#include "ZMV_EthernetControllerLocation.h"

#include "Location.h"
#include "ZMVPhysloc.h"

namespace ZMV {

namespace {

using Adapter = EthernetAdapterDataObject;

// An adapter without a known kind of location gets its number in the name, for example "UNKNOWN-3"
// for adapter 3. The other names are shared by all adapters of the same kind.
std::string makeLocationName(NetworkAdapter const& adapter)
{
    auto const locationKind = adapter.getLocationKind();
    if (!locationKind)
        return "UNKNOWN-" + std::to_string(adapter.number);
    switch (*locationKind) {
    case ZMVPhysloc::inSlot: return "PCISLOT";
    case ZMVPhysloc::embedded: return "EMBEDDED ETHERNET";
    default: return "UNKNOWN PHYSICAL LOCATION";
    }
}

// Returns a text like "2 port controller: NX20 Gigabit". The product name is taken from the last port.
std::string makeElementName(Adapter const& record)
{
    auto const& ports = record.ports;
    // The check for an empty list must come first, because back() on an empty vector is undefined.
    auto const product = ports.empty() ? std::nullopt : getValue(ports.back(), &EthernetPort::getPortPciProductStr);
    return std::to_string(ports.size()) + " port controller: " + product.value_or("");
}

} // namespace

// The adapter must not be null, because it is dereferenced here. If the location text can't be
// read, the adapter's number replaces it, as in "unknown-3".
ZMV_EthernetControllerLocation::ZMV_EthernetControllerLocation(Publisher const& publisher,
                                                               std::shared_ptr<NetworkAdapter const> const& adapter)
    : LocationElement(
          publisher, "ZMV_EthernetControllerLocation", makeLocationName(*adapter),
          getValue(adapter->record, &Adapter::getPhysLocStr).value_or("unknown-" + std::to_string(adapter->number))),
      _adapter(adapter)
{
}

void ZMV_EthernetControllerLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t slot = 23, systemBoard = 18;
    auto const location = getValue(_adapter->record, &Adapter::getPhysLoc).value_or(BMC_physloc_NULL);
    auto const text = ZMVPhysloc::physlocToHWLocation(location);
    auto const locationKind = _adapter->getLocationKind();
    // An empty optional equals neither kind, so an adapter whose kind is unknown gets no
    // ElementLocationTagDesc.
    if (locationKind == ZMVPhysloc::inSlot)
        instance.addProperty("ElementLocationTagDesc", slot);
    if (locationKind == ZMVPhysloc::embedded)
        instance.addProperty("ElementLocationTagDesc", systemBoard);
    addSameValue(instance, {"Caption", "Description"},
                 (locationKind == ZMVPhysloc::inSlot ? "Ethernet Controller in " : "") + text);
    instance.addProperty("ElementLocationTag", text);
    instance.addProperty("ElementName", makeElementName(_adapter->record));
    addLocationInformation(instance, location, _logger);
}

} // namespace ZMV
