#include "JQVC_VZStorageVolume.h"

#include "view.h"

namespace ZMV {

namespace {

using Status = RilexLogicalDiskStatusEnum;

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

} // namespace

JQVC_VZStorageVolume::JQVC_VZStorageVolume(Publisher const& by, Controller const& controller, int number,
                                           RilexLogicalDisk const& record)
    : DeviceElement(by, "JQVC_VZStorageVolume",
                    "JQVC_VZStorageVolume-" + withoutBlanks(Volume(controller, record).identifier())),
      _volume(controller, record),
      _name("Logical Volume " + std::to_string(number) + " on " + viewNameOf(controller)),
      _drives(drivesOf(record, lastOf(controller.state->drives)))
{
}

void JQVC_VZStorageVolume::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const volume = _volume.newest();
    if (!volume) {
        instance.addProperty("ElementName", _name);
        return;
    }
    instance.addProperty("ElementName", _name + " : " + RilexLogicalDisk::toleranceToStr(volume->getTolerance()) +
                                            " : " + sizeOf(*volume) + _drives + troubleOf(volume->getStatus()));
    instance.addProperty("HealthState", healthOf(volume->getStatus()));
    instance.addProperty("BlockSize", uint64_t{volume->getBlockSize()});
    instance.addProperty("NumberOfBlocks", volume->getTotalBlocks());
}

} // namespace ZMV
