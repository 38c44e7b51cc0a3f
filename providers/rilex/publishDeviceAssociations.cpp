/*
 * Connects the published drives, volumes, enclosures and the storage pool of a controller with
 * associations. The relations are derived from the last known records in publishedState, and the
 * maps in PublishedController then lead from a record's identity to its instances. Those instances
 * must therefore be published first. Redundancy sets are brought up to date before any association
 * is made, because some associations refer to them.
 */
#include "ZMVRilexProvider.h"
#include "ZMV_VZDiskPhysicalPackage.h"
#include "ZMV_VZDriveCage.h"
#include "ZMV_VZStorageExtent.h"
#include "ZMV_VZStoragePool.h"
#include "ZMV_VZStorageRedundancySet.h"
#include "ZMV_VZStorageVolume.h"
#include "associations.h"

#include <algorithm>
#include <set>
#include <utility>

namespace ZMV {

namespace {

using ExtentsByDriveId = std::map<int, ZMV_VZStorageExtent const*>;

// Returns the storage extents of all drives with this configuration, such as data drives or spare drives.
ExtentsByDriveId getExtents(PublishedController const& publishedController, RilexPhysicalDiskConfigEnum configuration)
{
    // Volume records name their drives by ID, whereas publishedController.drives is keyed by
    // identity. This map bridges the two.
    ExtentsByDriveId extents;
    for (auto const& drive : getLastKnownRecords(publishedController.controller.publishedState->drives)) {
        if (drive.getConfiguration() == configuration)
            extents[drive.getId()] = publishedController.drives.at(drive.getIdentity()).extent;
    }
    return extents;
}

// Returns null if no drive with this ID is in the map, either because the drive is missing from
// the records or because it has another configuration.
ZMV_VZStorageExtent const* findExtent(ExtentsByDriveId const& extents, int driveId)
{
    auto const found = extents.find(driveId);
    return found == extents.end() ? nullptr : found->second;
}

} // namespace

void ZMVRilexProvider::publishDeviceAssociations(PublishedController& publishedController)
{
    // This has to precede publishExtentAssociations(), which dereferences the redundancy set of a
    // volume with a present spare drive. It also stays outside the collecting call below, because
    // a redundancy set belongs to the instances of its volume and not to the associations.
    for (auto const& record : getLastKnownRecords(publishedController.controller.publishedState->volumes))
        updateRedundancySet(publishedController, publishedController.volumes.at(record.getIdentity()), record);
    auto const associations = getInstancesPublishedBy([&] {
        publishExtentAssociations(publishedController);
        publishCacheVolumeAssociations(publishedController);
        publishCageAssociations(publishedController);
    });
    // Appends, so that associations collected by earlier calls stay in the list.
    _deviceAssociations.insert(_deviceAssociations.end(), associations.begin(), associations.end());
}

// Works in two steps: every data drive is connected with the pool, whether a volume uses it or
// not, and then each volume is connected with its data drives and spare drives. Drives that a
// volume lists but that have no matching extent are skipped.
void ZMVRilexProvider::publishExtentAssociations(PublishedController const& publishedController)
{
    auto const dataExtents = getExtents(publishedController, RilexPhysicalDiskConfigEnum::data);
    auto const spareExtents = getExtents(publishedController, RilexPhysicalDiskConfigEnum::spare);
    for (auto const& [id, extent] : dataExtents)
        publish<ZMV_VZStoragePoolStorageExtent>(*publishedController.pool, *extent);

    // Each pair contains the ID of a spare drive and the ID of the drive that it replaces. Volumes on the same drives
    // list the same pairs, but only one association may be published for each pair.
    std::set<std::pair<int, int>> publishedPairs;
    for (auto const& record : getLastKnownRecords(publishedController.controller.publishedState->volumes)) {
        auto const& publishedVolume = publishedController.volumes.at(record.getIdentity());
        for (auto const id : record.getDataDrives()) {
            auto const* const extent = findExtent(dataExtents, id);
            if (!extent)
                continue;
            publish<ZMV_VZStorageExtentStorageVolume>(*extent, *publishedVolume.storageVolume);
            // A volume without spare drives usually has no redundancy set, and its extents are
            // then connected with the volume only.
            if (publishedVolume.redundancySet)
                publish<ZMV_VZStorageRedundancySetStorageExtent>(*publishedVolume.redundancySet, *extent);
        }
        for (auto const& [spareId, replacedId] : record.getSpares()) {
            auto const* const spare = findExtent(spareExtents, spareId);
            if (!spare)
                continue;
            // redundancySet isn't null here, because a volume whose spare drive is present has a redundancy set.
            publish<ZMV_VZSpareExtentStorageRedundancySet>(*spare, *publishedVolume.redundancySet);
            // The replaced drive may be gone from the records. The spare drive is still connected
            // with the redundancy set in that case, but not with another extent.
            auto const* const replaced = findExtent(dataExtents, replacedId);
            // The null check comes first, so a pair is remembered only when its association is
            // published. If two volumes both list the pair (7, 3), emplace() succeeds for the
            // first one only.
            if (replaced && publishedPairs.emplace(spareId, replacedId).second)
                publish<ZMV_VZSpareExtentStorageExtent>(*spare, *replaced);
        }
    }
}

// Compares every volume with every other one and connects a cache volume with the data volume that
// it serves. The link is stored on the data volume: one whose related LUN is 2 belongs to the
// cache volume with number 2. A data volume without such a match gets no association.
void ZMVRilexProvider::publishCacheVolumeAssociations(PublishedController const& publishedController)
{
    using enum RilexLogicalDiskVolumeTypeEnum;
    auto const& volumes = getLastKnownRecords(publishedController.controller.publishedState->volumes);
    auto const getPublishedVolume = [&](RilexLogicalDisk const& record) -> ZMV_VZStorageVolume const& {
        return *publishedController.volumes.at(record.getIdentity()).storageVolume;
    };
    for (auto const& dataVolume : volumes) {
        for (auto const& cacheVolume : volumes) {
            if (dataVolume.getLogicalVolumeType() == data && cacheVolume.getLogicalVolumeType() == cache &&
                dataVolume.getRelatedLUN() == cacheVolume.getLogicalVolumeNumber())
                publish<ZMV_VZCacheVolumeStorageVolume>(getPublishedVolume(cacheVolume),
                                                        getPublishedVolume(dataVolume));
        }
    }
}

// Assigns drives to cages by box number, as the records of drives and enclosures have no direct
// reference to each other here. A drive whose box number matches no enclosure is left without a
// cage.
void ZMVRilexProvider::publishCageAssociations(PublishedController const& publishedController)
{
    auto const& state = *publishedController.controller.publishedState;
    for (auto const& enclosure : getLastKnownRecords(state.enclosures)) {
        auto const& cage = *publishedController.enclosures.at(enclosure.getIdentity()).cage;
        for (auto const& drive : getLastKnownRecords(state.drives)) {
            // std::cmp_equal compares the mathematical values even if the operands differ in
            // signedness, so a negative number can't match a large unsigned one.
            if (std::cmp_equal(drive.getEnclosureBoxNumber(), enclosure.getEnclosureBoxNumber()))
                publish<ZMV_VZDriveCageDiskPhysicalPackage>(
                    cage, *publishedController.drives.at(drive.getIdentity()).package);
        }
    }
}

// Creates the redundancy set of a volume when at least one of its spare drives is present, and
// removes it when the volume lists no spares any more. If spares are listed but all their drives
// are absent, nothing changes: an existing set stays, and a missing one isn't created.
void ZMVRilexProvider::updateRedundancySet(PublishedController const& publishedController,
                                           PublishedVolume& publishedVolume, RilexLogicalDisk const& record)
{
    auto const& drives = getLastKnownRecords(publishedController.controller.publishedState->drives);
    auto const isPresent = [&](host::RaidSpare const& spare) {
        return std::ranges::find(drives, spare.drive, &RilexPhysicalDisk::getId) != drives.end();
    };
    // A reference to the pointer, so that the assignments below change the PublishedVolume itself.
    auto*& redundancySet = publishedVolume.redundancySet;
    if (redundancySet && record.getSpares().empty()) {
        // The pointer has to be erased from the volume's list first, because std::exchange() in
        // the next statement sets it to null.
        std::erase(publishedVolume.instances, redundancySet);
        _instances.remove({std::exchange(redundancySet, nullptr)});
    } else if (!redundancySet && std::ranges::any_of(record.getSpares(), isPresent)) {
        redundancySet = &publish<ZMV_VZStorageRedundancySet>(publishedVolume.volume);
        // Recorded with the volume's other instances, from which the branch above erases it again.
        publishedVolume.instances.push_back(redundancySet);
    }
}

} // namespace ZMV
