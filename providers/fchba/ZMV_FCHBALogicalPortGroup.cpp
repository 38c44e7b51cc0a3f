/*
 * Describes a port group by its node WWN. Only this name is taken from the adapter, so any adapter
 * of the group would give the same result.
 */
#include "ZMV_FCHBALogicalPortGroup.h"

namespace ZMV {

void ZMV_FCHBALogicalPortGroup::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("Description", "Grouping of all FC Ports for this HBA");
    addSameValue(instance, {"Caption", "ElementName"}, "Logical Port Group");
    instance.addProperty("Name", _adapter->nodeWWN);
    instance.addProperty("NameFormat", "WWN");
}

} // namespace ZMV
