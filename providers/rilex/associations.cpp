/*
 * Supplies the extra properties for the association types that carry more than their two ends.
 * Each function receives the CIM instance to fill and the object its values come from, and is
 * named as a template argument in associations.h. The space totals are sums over the controller's
 * last known records, so they stay available while a list can't be read.
 */
#include "associations.h"

#include "ZMV_VZStorageVolume.h"

namespace ZMV {

void addDeviceAccessAndNumber(CmpiCpp::CmpiInstance& instance, ZMV_VZStorageVolume const& volume)
{
    // The number becomes decimal text, so volume 3 gets the string "3".
    instance.addProperty("DeviceAccess", uint16_t{2}); // 2: read and write
    instance.addProperty("DeviceNumber", std::to_string(volume.getNumber()));
}

void addSpaceConsumedOnDrives(CmpiCpp::CmpiInstance& instance, Controller const& controller)
{
    uint64_t bytes = 0;
    // The min() keeps the difference from going below zero when a drive reports more remaining
    // than total blocks. With 1000 total blocks, 400 remaining and 512 bytes per block, a drive
    // adds 600 * 512 = 307200 bytes; with 1200 remaining it adds 0.
    for (auto const& drive : getLastKnownRecords(controller.publishedState->drives))
        bytes += (drive.getTotalBlocks() - std::min(drive.getRemainingBlocks(), drive.getTotalBlocks())) *
                 drive.getBlockSize();
    instance.addProperty("SpaceConsumed", bytes);
}

void addSpaceConsumedByVolumes(CmpiCpp::CmpiInstance& instance, Controller const& controller)
{
    // Covers all volumes of the controller, because the function receives the controller and not a
    // single volume. Without volumes the result is 0.
    uint64_t bytes = 0;
    for (auto const& volume : getLastKnownRecords(controller.publishedState->volumes))
        bytes += volume.getConsumedPhysicalBytes();
    instance.addProperty("SpaceConsumed", bytes);
}

// The setting is unnamed because both values are constant. The parameter is still needed to match
// the type given in ZMV_VZStorageVolumeStorageSetting.
void markSettingAsCurrentAndDefault(CmpiCpp::CmpiInstance& instance, ZMV_VZStorageSetting const&)
{
    constexpr uint16_t yes = 1;
    addSameValue(instance, {"IsCurrent", "IsDefault"}, yes);
}

} // namespace ZMV
