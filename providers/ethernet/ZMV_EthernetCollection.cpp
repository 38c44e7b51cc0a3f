#include "ZMV_EthernetCollection.h"

#include <algorithm>

namespace ZMV {

// Nothing counts but a port that is degraded or failed, or doesn't answer.
operationalStatus ZMV_EthernetCollection::worstStatus() const
{
    using enum operationalStatus;
    auto const has = [this](operationalStatus status) {
        return std::ranges::any_of(
            _ports, [&](auto const* port) { return port->isIncluded() && port->recordedStatus() == status; });
    };
    for (auto const status : {error, degraded, unknown})
        if (has(status))
            return status;
    return ok;
}

void ZMV_EthernetCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const status = worstStatus();
    addEach(instance, {"Caption", "ElementName"}, "Ethernet Adapter Collection");
    addGroupStatus(instance, {{status, opstatusToString(status)}});
    instance.addProperty("Description", "This is a collection of all Ethernet Ports.");
}

} // namespace ZMV
