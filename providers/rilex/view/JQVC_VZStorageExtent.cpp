/*
 * Fills the view instance of a physical drive. The caption and the serial number come from the
 * initial record and the last known list, so they are present even if no newest record is found.
 * Location, size and health need the newest record and are left out without it.
 */
#include "JQVC_VZStorageExtent.h"

#include "view.h"

namespace ZMV {

namespace {

using Status = RilexPhysicalDiskStatusEnum;

uint16_t getHealthState(Status status)
{
    switch (status) {
    case Status::ok: return health::ok;
    case Status::predictiveFailure: return health::degraded;
    case Status::failed: return health::majorFailure;
    default: return health::unknown;
    }
}

std::string describeDetails(RilexPhysicalDisk const& drive)
{
    using enum RilexPhysicalDiskConfigEnum;
    // A drive in box 1, bay 3 gives, for example, " : Port 1I Box 1 Bay 3 : 279GB". Each part
    // brings its own leading separator, so optional parts can simply be appended.
    auto details = " : Port " + drive.getPort() + " Box " + std::to_string(drive.getBox()) + " Bay " +
                   std::to_string(drive.getBay()) + " : " + formatSize(drive);
    auto const use = drive.getConfiguration();
    // Drives with another configuration get no text for their use.
    if (use == unconfigured || use == data || use == spare)
        details += " : " + RilexPhysicalDisk::diskConfigToStr(use) + " Disk";
    if (drive.getStatus() == Status::predictiveFailure)
        details += " : Predictive Failure";
    else if (drive.getStatus() == Status::failed)
        details += " : Disk Error";
    return details;
}

} // namespace

void JQVC_VZStorageExtent::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const& controller = _drive->controller;
    // The drive is looked up by the identity from its initial record, so this works without a
    // newest record.
    auto const number = findPosition(getLastKnownRecords(controller.publishedState->drives),
                                     _drive->initialRecord.getIdentity(), &RilexPhysicalDisk::getIdentity);
    auto const caption = "Disk " + number + " on " + makeViewName(controller);
    auto const drive = _drive->findNewestRecord();
    instance.addProperty("Caption", caption);
    instance.addProperty("ElementName", caption + (drive ? describeDetails(*drive) : ""));
    instance.addProperty("Name", _drive->initialRecord.getSerialNumber());
    instance.addProperty("Primordial", true);
    if (!drive)
        return;
    instance.addProperty("HealthState", getHealthState(drive->getStatus()));
    instance.addProperty("BlockSize", uint64_t{drive->getBlockSize()});
    instance.addProperty("NumberOfBlocks", drive->getTotalBlocks());
}

} // namespace ZMV
