/*
 * Reports the worst status of all ports as the group status, which each pass of the provider
 * obtains through getInstance().
 */
#include "ZMV_FCHBAGroupSystemSpecificCollection.h"

namespace ZMV {

void ZMV_FCHBAGroupSystemSpecificCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName"}, "FC HBA Consolidated Status");
    instance.addProperty("Description", "Consolidated status for JQ FC HBAs");
    // Unlike in ZMV_FCHBAComputerSystem, an empty list is not a special case here: it gives OK if
    // it is complete.
    auto const status = getWorstStatus(_ports);
    addGroupStatus(instance, {{status, opstatusToString(status)}});
}

} // namespace ZMV
