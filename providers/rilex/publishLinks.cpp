/*
 * Derives the associations between the drives, volumes, cages and pool of a controller from its
 * current state, and stores them in published.links. Control starts in publishLinks(), which first
 * lets followSpares() adjust the redundancy sets and then runs the three link methods. These look
 * up instances by the identity of each record, so drives, volumes and enclosures need their
 * entries in the PublishedController beforehand.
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

using Extents = std::map<int, ZMV_VZStorageExtent const*>; // by drive id

// Selects the drives with one configuration and makes their extents accessible by drive ID, the
// key that volume records use for data drives and spares.
Extents extentsOf(PublishedController const& published, RilexPhysicalDiskConfigEnum configuration)
{
    Extents extents;
    for (auto const& drive : lastOf(published.controller.state->drives)) {
        if (drive.getConfiguration() == configuration)
            extents[drive.getId()] = published.drives.at(drive.identity()).extent;
    }
    return extents;
}

// A null result means that the drive is absent or configured differently. The callers skip the
// association then.
ZMV_VZStorageExtent const* find(Extents const& extents, int driveId)
{
    auto const found = extents.find(driveId);
    return found == extents.end() ? nullptr : found->second;
}

} // namespace

void ZMVRilexProvider::publishLinks(PublishedController& published)
{
    // The sets must be settled before linkVolumes() reads them. They are published outside the
    // callback, so they don't end up in published.links but in the instances of their volume.
    for (auto const& record : lastOf(published.controller.state->volumes))
        followSpares(published, published.volumes.at(record.identity()), record);
    // The new list replaces the previous one, so links describes only the result of the latest
    // call.
    published.links = getInstancesPublishedBy([&] {
        linkVolumes(published);
        linkCacheVolumes(published);
        linkCages(published);
    });
}

// Connects all data extents with the pool, including those that no volume uses, and then goes
// through the volumes to connect each with its extents and, through its redundancy set, with its
// spares.
void ZMVRilexProvider::linkVolumes(PublishedController const& published)
{
    auto const dataExtents = extentsOf(published, RilexPhysicalDiskConfigEnum::data);
    auto const spareExtents = extentsOf(published, RilexPhysicalDiskConfigEnum::spare);
    for (auto const& [id, extent] : dataExtents)
        publish<ZMV_VZStoragePoolStorageExtent>(*published.pool, *extent);

    std::set<std::pair<int, int>> replacements; // which volumes on the same drives have in common
    for (auto const& record : lastOf(published.controller.state->volumes)) {
        auto const& device = published.volumes.at(record.identity());
        for (auto const id : record.dataDrives()) {
            auto const* const extent = find(dataExtents, id);
            // A volume can still list a drive that isn't among the data extents. The rest of its
            // drives are handled all the same.
            if (!extent)
                continue;
            publish<ZMV_VZStorageExtentStorageVolume>(*extent, *device.storageVolume);
            if (device.redundancySet)
                publish<ZMV_VZStorageRedundancySetStorageExtent>(*device.redundancySet, *extent);
        }
        for (auto const& [id, replacedId] : record.spares()) {
            auto const* const spare = find(spareExtents, id);
            if (!spare)
                continue;
            // The dereference relies on followSpares(): a spare found in spareExtents is among the
            // drives, so the set was either created there or existed already.
            publish<ZMV_VZSpareExtentStorageRedundancySet>(*spare, *device.redundancySet); // it has one with its spares
            auto const* const replaced = find(dataExtents, replacedId);
            // Only the first volume that lists a pair publishes the association. With spare 5
            // replacing drive 2 in two volumes, the second emplace() returns false.
            if (replaced && replacements.emplace(id, replacedId).second)
                publish<ZMV_VZSpareExtentStorageExtent>(*spare, *replaced);
        }
    }
}

// A data volume refers to its cache volume by LUN, so the types and the numbers are checked for
// each combination of two volumes. Comparing a volume with itself does no harm, because it can't
// have both types at once.
void ZMVRilexProvider::linkCacheVolumes(PublishedController const& published)
{
    using enum RilexLogicalDiskVolumeTypeEnum;
    auto const& volumes = lastOf(published.controller.state->volumes);
    auto const volumeOf = [&](RilexLogicalDisk const& record) -> ZMV_VZStorageVolume const& {
        return *published.volumes.at(record.identity()).storageVolume;
    };
    for (auto const& served : volumes) {
        for (auto const& cacheVolume : volumes) {
            if (served.getLogicalVolumeType() == data && cacheVolume.getLogicalVolumeType() == cache &&
                served.getRelatedLUN() == cacheVolume.getLogicalVolumeNumber())
                publish<ZMV_VZCacheVolumeStorageVolume>(volumeOf(cacheVolume), volumeOf(served));
        }
    }
}

// The box number is what a drive and its enclosure have in common. Each enclosure is compared with
// all drives, and the cage must already be stored in the PublishedEnclosure, as it is dereferenced
// unchecked.
void ZMVRilexProvider::linkCages(PublishedController const& published)
{
    auto const& state = *published.controller.state;
    for (auto const& enclosure : lastOf(state.enclosures)) {
        auto const& cage = *published.enclosures.at(enclosure.identity()).cage;
        for (auto const& drive : lastOf(state.drives)) {
            // Compares by value: with a plain ==, a signed -1 could equal the largest unsigned
            // number.
            if (std::cmp_equal(drive.getEnclosureBoxNumber(), enclosure.getEnclosureBoxNumber()))
                publish<ZMV_VZDriveCageDiskPhysicalPackage>(cage, *published.drives.at(drive.identity()).package);
        }
    }
}

// Keeps the redundancy set in step with the spares of a volume. Creation needs a spare whose drive
// is present, but removal needs an empty list, so a set survives while its spare drives are
// temporarily absent.
void ZMVRilexProvider::followSpares(PublishedController const& published, PublishedVolume& device,
                                    RilexLogicalDisk const& record)
{
    auto const& drives = lastOf(published.controller.state->drives);
    auto const isThere = [&](host::RaidSpare const& spare) {
        return std::ranges::find(drives, spare.drive, &RilexPhysicalDisk::getId) != drives.end();
    };
    // Refers to the field in device, so publishing and removing update it directly.
    auto*& set = device.redundancySet;
    if (set && record.spares().empty()) {
        std::erase(device.instances, set);
        // Passes the old pointer to remove() and clears the field in one step. The erase above
        // still needs the old value, so it must stay first.
        _instances.remove({std::exchange(set, nullptr)});
    } else if (!set && std::ranges::any_of(record.spares(), isThere)) {
        set = &publish<ZMV_VZStorageRedundancySet>(device.volume);
        device.instances.push_back(set);
    }
}

} // namespace ZMV
