#include "ZMV_PowerCollection.h"

#include "ZMV_PowerRedundancySet.h"
#include "ZMV_PowerSupply.h"

namespace ZMV {

ZMV_PowerCollection::ZMV_PowerCollection(Logger const& logger, std::string const& nameSpace)
    : BayCollection(logger, nameSpace, "ZMV_PowerCollection",
                    {.device = "power",
                     .caption = "Power Collection",
                     .description = "This is a collection of all devices including power supplies that provide power. ",
                     .ok = "Power supplies are operating properly",
                     .degraded = "Power supplies are degraded",
                     .failed = "Power supplies have failed"})
{
}

bool ZMV_PowerCollection::counts(CmpiManagedInstance& member)
{
    if (auto* const set = dynamic_cast<ZMV_PowerRedundancySet*>(&member))
        return set->isIncluded();
    bool const included = dynamic_cast<ZMV_PowerSupply&>(member).isIncluded();
    logger().info("this powerSupply->_included is: %d", included);
    return included;
}

} // namespace ZMV
