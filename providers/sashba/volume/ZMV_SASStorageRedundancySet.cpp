/*
 * Publishes the redundancy set of a volume, with a status that is derived from the status of the
 * volume.
 */
#include "ZMV_SASStorageRedundancySet.h"

namespace ZMV {

void ZMV_SASStorageRedundancySet::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", "Storage Redundancy Set");
    instance.addProperty("LoadBalanceAlgorithm", uint16_t{2}); // 2: no load balancing
    addSameValue(instance, {"MaxNumberSupported", "MinNumberSupported"}, uint32_t{0});
    // RedundancyStatus is added only for the statuses ok and degraded. For others, such as
    // rebuilding, the instance doesn't have the property.
    if (_volume.logDrvStatus == SasLogDrvStatus::ok)
        instance.addProperty("RedundancyStatus", uint16_t{2}); // 2: full
    if (_volume.logDrvStatus == SasLogDrvStatus::degraded)
        instance.addProperty("RedundancyStatus", uint16_t{4}); // 4: lost
    instance.addProperty("TypeOfSet", makeUint16Array({5}));   // 5: limited sparing
}

} // namespace ZMV
