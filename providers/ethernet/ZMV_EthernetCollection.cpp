/*
 * Reduces the statuses of the ports to one group status each time the properties are built. The
 * collection holds plain pointers, so the ports must outlive it.
 */
#include "ZMV_EthernetCollection.h"

namespace ZMV {

operationalStatus ZMV_EthernetCollection::getWorstStatus() const
{
    // With no ports, or with all of them excluded, the result stays "ok".
    auto worst = operationalStatus::ok;
    for (auto const* port : _ports)
        if (port->isIncluded())
            worst = getWorseStatus(worst, port->getStatusForGroup());
    return worst;
}

void ZMV_EthernetCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const status = getWorstStatus();
    addSameValue(instance, {"Caption", "ElementName"}, "Ethernet Adapter Collection");
    addGroupStatus(instance, {{status, opstatusToString(status)}});
    instance.addProperty("Description", "This is a collection of all Ethernet Ports.");
}

} // namespace ZMV
