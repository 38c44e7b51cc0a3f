#include "JQVC_VZStorageVolume.h"

#include "view.h"

namespace ZMV {

namespace {

using Status = RilexLogicalDiskStatusEnum;

// " : Disk 1,2,6"
std::string drivesOf(RilexLogicalDisk const& volume, std::vector<RilexPhysicalDisk> const& drives)
{
    std::string text;
    for (auto const& drive : volume.logicalToAllPhysicals(drives))
        text += (text.empty() ? " : Disk " : ",") + numberOf(drives, drive.getId(), &RilexPhysicalDisk::getId);
    return text;
}

uint16_t healthOf(Status status)
{
    switch (status) {
    case Status::unknown:
    case Status::other: return health::unknown;
    case Status::ok: return health::ok;
    case Status::failed: return health::majorFailure;
    default: return health::degraded;
    }
}

// Erasing and ejecting are no troubles to tell of.
std::string troubleOf(Status status)
{
    constexpr auto lastTrouble = Status(0x800A);
    bool const isTrouble = (status > Status::ok && status <= lastTrouble) || status == Status::pathInError;
    return isTrouble ? " : " + RilexLogicalDisk::statusToStr(status) : "";
}

std::string detailsOf(RilexLogicalDisk const& volume, std::vector<RilexPhysicalDisk> const& drives)
{
    return " : " + RilexLogicalDisk::toleranceToStr(volume.getTolerance()) + " : " + sizeOf(volume) +
           drivesOf(volume, drives) + troubleOf(volume.getStatus());
}

} // namespace

void JQVC_VZStorageVolume::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const& controller = _volume->controller;
    auto const& state = *controller.state;
    auto const number = numberOf(lastOf(state.volumes), _volume->first.identity(), &RilexLogicalDisk::identity);
    auto const volume = _volume->newest();
    instance.addProperty("ElementName", "Logical Volume " + number + " on " + viewNameOf(controller) +
                                            (volume ? detailsOf(*volume, lastOf(state.drives)) : ""));
    if (!volume)
        return;
    instance.addProperty("HealthState", healthOf(volume->getStatus()));
    instance.addProperty("BlockSize", uint64_t{volume->getBlockSize()});
    instance.addProperty("NumberOfBlocks", volume->getTotalBlocks());
}

} // namespace ZMV
