/*
 * Fills the view instance of a logical volume. The element name combines the volume's position in
 * the last known list with its RAID level, size, drive numbers and problem, if there is one.
 * Without a newest record, the name ends after the controller, and health and size are omitted.
 */
#include "JQVC_VZStorageVolume.h"

#include "view.h"

namespace ZMV {

namespace {

using Status = RilexLogicalDiskStatusEnum;

// Returns, for example, " : Disk 1,2,6".
std::string makeDriveNumberSuffix(RilexLogicalDisk const& volume, std::vector<RilexPhysicalDisk> const& drives)
{
    std::string text;
    // The numbers are positions in the whole drive list, not within the volume. Positions 1, 2 and
    // 6 add " : Disk 1", ",2" and ",6". A volume without drives gives an empty string.
    for (auto const& drive : volume.logicalToAllPhysicals(drives))
        text += (text.empty() ? " : Disk " : ",") + findPosition(drives, drive.getId(), &RilexPhysicalDisk::getId);
    return text;
}

uint16_t getHealthState(Status status)
{
    switch (status) {
    case Status::unknown:
    case Status::other: return health::unknown;
    case Status::ok: return health::ok;
    case Status::failed: return health::majorFailure;
    // Each status not listed above counts as degraded, even one for which describeProblem()
    // returns no text.
    default: return health::degraded;
    }
}

// Returns, for example, " : Interim Recovery", or an empty string if there is no problem. Some unusual statuses are not
// treated as problems, such as "Erase in Progress" and "Ejected".
std::string describeProblem(Status status)
{
    constexpr auto lastProblem = Status(0x800A);
    // Relies on the numeric order of the status codes: those above ok, up to and including
    // lastProblem, are problems. pathInError is compared separately, so it needn't lie in that
    // range.
    bool const isProblem = (status > Status::ok && status <= lastProblem) || status == Status::pathInError;
    return isProblem ? " : " + RilexLogicalDisk::statusToStr(status) : "";
}

std::string describeDetails(RilexLogicalDisk const& volume, std::vector<RilexPhysicalDisk> const& drives)
{
    return " : " + RilexLogicalDisk::toleranceToStr(volume.getTolerance()) + " : " + formatSize(volume) +
           makeDriveNumberSuffix(volume, drives) + describeProblem(volume.getStatus());
}

} // namespace

void JQVC_VZStorageVolume::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const& controller = _volume->controller;
    auto const& state = *controller.publishedState;
    auto const number = findPosition(getLastKnownRecords(state.volumes), _volume->initialRecord.getIdentity(),
                                     &RilexLogicalDisk::getIdentity);
    auto const volume = _volume->findNewestRecord();
    instance.addProperty("ElementName",
                         "Logical Volume " + number + " on " + makeViewName(controller) +
                             (volume ? describeDetails(*volume, getLastKnownRecords(state.drives)) : ""));
    if (!volume)
        return;
    instance.addProperty("HealthState", getHealthState(volume->getStatus()));
    instance.addProperty("BlockSize", uint64_t{volume->getBlockSize()});
    instance.addProperty("NumberOfBlocks", volume->getTotalBlocks());
}

} // namespace ZMV
