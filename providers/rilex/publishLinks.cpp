#include "ZMVRilexProvider.h"
#include "ZMV_VZDiskPhysicalPackage.h"
#include "ZMV_VZDriveCage.h"
#include "ZMV_VZStorageExtent.h"
#include "ZMV_VZStorageVolume.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishLinks(PublishedController& published)
{
    auto const& state = *published.controller.state;
    auto const size = _instances.size();
    std::map<int, ZMV_VZStorageExtent const*> extents; // by drive id
    for (auto const& drive : state.drives)
        extents[drive.getId()] = published.drives[drive.identity()].extent;

    for (auto const& record : state.volumes) {
        auto const& volume = *published.volumes[record.identity()].volume;
        for (auto const id : record.dataDrives()) {
            if (auto const extent = extents.find(id); extent != extents.end())
                publish<ZMV_VZStorageExtentStorageVolume>(*extent->second, volume);
        }
    }
    for (auto const& enclosure : state.enclosures) {
        auto const& cage = *published.enclosures[enclosure.identity()].cage;
        for (auto const& drive : state.drives) {
            if (std::cmp_equal(drive.getEnclosureBoxNumber(), enclosure.getEnclosureBoxNumber()))
                publish<ZMV_VZDriveCageDiskPhysicalPackage>(cage, *published.drives[drive.identity()].package);
        }
    }
    published.links = _instances.since(size);
}

} // namespace ZMV
