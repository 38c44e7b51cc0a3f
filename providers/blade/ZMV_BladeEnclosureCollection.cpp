/*
 * Describes a collection whose group status is computed from a single member status, that of the
 * shared Enclosure object.
 */
#include "ZMV_BladeEnclosureCollection.h"

namespace ZMV {

void ZMV_BladeEnclosureCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("Description", "A collection of server blade enclosures with group aggregate status");
    addSameValue(instance, {"ElementName", "Caption"}, "Server Blade Enclosure Collection");
    addGroupStatus(instance, {_enclosure->getStatus()});
}

} // namespace ZMV
