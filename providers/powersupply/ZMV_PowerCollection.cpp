/*
 * Provides the texts for the collection of power supplies and decides which members count towards
 * its status. Supplies and redundancy sets each answer this through their own isIncluded().
 */
#include "ZMV_PowerCollection.h"

#include "ZMV_PowerRedundancySet.h"
#include "ZMV_PowerSupply.h"

namespace ZMV {

ZMV_PowerCollection::ZMV_PowerCollection(Publisher const& publisher)
    : PluggedCollection(
          publisher, "ZMV_PowerCollection",
          {.caption = "Power Collection",
           .description = "This is a collection of all devices including power supplies that provide power. ",
           .ok = "Power supplies are operating properly",
           .unknown = "Unknown status for power supplies",
           .degraded = "Power supplies are degraded",
           .failed = "Power supplies have failed"})
{
}

bool ZMV_PowerCollection::affectsStatus(CmpiManagedInstance const& member) const
{
    if (auto const* const set = dynamic_cast<ZMV_PowerRedundancySet const*>(&member))
        return set->isIncluded();
    // Every member that isn't a redundancy set must be a power supply. The cast to a reference
    // throws std::bad_cast for other types.
    return dynamic_cast<ZMV_PowerSupply const&>(member).isIncluded();
}

} // namespace ZMV
