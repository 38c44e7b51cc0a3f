/*
 * Derives the status of a redundancy set from its volume and publishes it. manageDynamic() stores
 * the status and addProperties() only reads it, so the published value is as old as the last call.
 */
#include "ZMV_VZStorageRedundancySet.h"

namespace ZMV {

void ZMV_VZStorageRedundancySet::manageDynamic(Pass&)
{
    // The spare flag is read only if the status of the volume is known; otherwise the result is
    // unknown, not redundancyLost.
    auto const newStatus = !_volume->isStatusKnown()                            ? Status::unknown
                           : _volume->getRecord().getAtLeastOneSpareAvailable() ? Status::fullyRedundant
                                                                                : Status::redundancyLost;
    // Compare and log before _status is overwritten, because the message needs both values.
    if (newStatus != _status)
        _logger.info("Redundancy State change, Old: %d New: %d", static_cast<int>(_status),
                     static_cast<int>(newStatus));
    _status = newStatus;
}

void ZMV_VZStorageRedundancySet::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t noLoadBalancing = 2, limitedSparing = 5;
    instance.addProperty("ElementName", "Storage Redundancy Set");
    instance.addProperty("RedundancyStatus", static_cast<uint16_t>(_status));
    instance.addProperty("LoadBalanceAlgorithm", noLoadBalancing);
    addSameValue(instance, {"MinNumberNeeded", "MaxNumberSupported"}, uint32_t{0});
    instance.addProperty("TypeOfSet", makeUint16Array({limitedSparing}));
}

} // namespace ZMV
