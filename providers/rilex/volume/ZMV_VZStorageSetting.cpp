#include "ZMV_VZStorageSetting.h"

#include "redundancy.h"

namespace ZMV {

void ZMV_VZStorageSetting::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using enum RilexLogicalToleranceEnum;
    auto const tolerance = _volume->getRecord().getTolerance();
    instance.addProperty("ChangeableType", uint16_t{0});
    addSameValue(instance, {"DeltaReservationGoal", "DeltaReservationMax", "DeltaReservationMin"}, uint8_t{0});
    instance.addProperty("ElementName", RilexLogicalDisk::toleranceToStr(tolerance));
    instance.addProperty("NoSinglePointOfFailure", tolerance > raid0);
    // Volumes with three copies of the data have a known redundancy, but it is only published by ZMV_VZStorageVolume.
    // Omit the following properties for them.
    auto const redundancy = getRedundancy(tolerance);
    if (!redundancy || tolerance > raid60)
        return;
    addSameValue(instance, {"DataRedundancyGoal", "DataRedundancyMax", "DataRedundancyMin"}, redundancy->data);
    addSameValue(instance, {"PackageRedundancyGoal", "PackageRedundancyMax", "PackageRedundancyMin"},
                 redundancy->package);
}

} // namespace ZMV
