#include "ZMV_EthernetCollection.h"

#include <algorithm>

namespace ZMV {

// Nothing but a port that is degraded or failed counts.
operationalStatus ZMV_EthernetCollection::worstStatus() const
{
    using enum operationalStatus;
    auto const has = [this](operationalStatus status) {
        return std::ranges::any_of(
            _ports, [&](auto const* port) { return port->isIncluded() && port->recordedStatus() == status; });
    };
    return has(error) ? error : has(degraded) ? degraded : ok;
}

void ZMV_EthernetCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const status = worstStatus();
    addEach(instance, {"Caption", "ElementName"}, "Ethernet Adapter Collection");
    addGroupStatus(instance, {{status, opstatusToString(status)}});
    instance.addProperty("Description", "This is a collection of all Ethernet Ports.");
}

} // namespace ZMV
