/*
 * Publishes the RAID level of a volume as a fixed setting, so goal, maximum and minimum are equal.
 */
#include "ZMV_SASStorageSetting.h"

namespace ZMV {

void ZMV_SASStorageSetting::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getRaidLevelName(_volume));
    instance.addProperty("ChangeableType", uint16_t{0}); // 0: clients can't change the setting
    addSameValue(instance, {"DeltaReservationGoal", "DeltaReservationMax", "DeltaReservationMin"}, uint8_t{0});
    auto const redundancy = getRedundancy(_volume.raidLevel);
    // Without redundancy values for the RAID level, the instance keeps only the properties above,
    // and the redundancy properties are left out rather than set to 0.
    if (!redundancy)
        return;
    addSameValue(instance, {"DataRedundancyGoal", "DataRedundancyMax", "DataRedundancyMin"}, redundancy->data);
    addSameValue(instance, {"PackageRedundancyGoal", "PackageRedundancyMax", "PackageRedundancyMin"},
                 redundancy->package);
    instance.addProperty("NoSinglePointOfFailure", redundancy->noSinglePointOfFailure);
}

} // namespace ZMV
