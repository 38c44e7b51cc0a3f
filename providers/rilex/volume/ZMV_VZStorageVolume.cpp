/*
 * Publishes the properties of a logical volume in the complete model and finds the drives that
 * belong to it. addProperties() reads the volume's record once and passes its status to two
 * helpers, which translate it into health, operational status and extent status. The redundancy
 * values come from getRedundancy().
 */
#include "ZMV_VZStorageVolume.h"

#include "redundancy.h"

namespace ZMV {

namespace {

using Status = RilexLogicalDiskStatusEnum;

// The order of the tests matters. failedOnAllPaths comes first, so the range test that follows
// can't report it as merely degraded. The tests for failed and ok are reached only by codes below
// badDriveConnection, and what remains is reported as unknown.
void addStatus(CmpiCpp::CmpiInstance& instance, Status status)
{
    using enum operationalStatus;
    // Passes a volume status on as a second operational status with its number unchanged, next to
    // the general value such as degraded.
    auto const toDetail = [](Status code) { return static_cast<operationalStatus>(code); };
    if (status == Status::failedOnAllPaths)
        addHealthAndOperationalStatus(instance, health::critical,
                                      {{error, "Logical Disk has failed."},
                                       {toDetail(Status::pathInError),
                                        "Logical Disk has had a failure on all of the paths to its physical drives."}});
    else if (status >= Status::badDriveConnection)
        addHealthAndOperationalStatus(
            instance, health::degraded,
            {{degraded, "Logical Disk is degraded"},
             {toDetail(status), "Logical Disk Extended Status: " + RilexLogicalDisk::statusToStr(status)}});
    else if (status == Status::failed)
        addHealthAndOperationalStatus(instance, health::critical, {{error, "Logical Disk has failed."}});
    else if (status == Status::ok)
        addHealthAndOperationalStatus(instance, health::ok, {{ok, "Logical Disk is operating properly"}});
    else
        addHealthAndOperationalStatus(instance, health::unknown, {{unknown, "Logical Disk Unknown"}});
}

// Three recovery statuses give 11, so a volume with the status recovering is shown as rebuilding.
// Other statuses, including failed, give 2.
uint16_t getExtentStatus(Status status)
{
    constexpr uint16_t notApplicable = 2, rebuild = 11;
    return status == Status::interimRecovery || status == Status::readyForRecovery || status == Status::recovering
               ? rebuild
               : notApplicable;
}

} // namespace

Identifiable::Drives ZMV_VZStorageVolume::getDrives() const
{
    // The drives are taken from the hardware object at the time of the call, not from the
    // published state that the view classes use.
    auto& hardware = _volume->controller.hardware;
    return {hardware, _volume->getRecord().logicalToAllPhysicals(hardware.getAllPhysicalDisks())};
}

void ZMV_VZStorageVolume::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    // Read once, so that the properties below describe the same state of the volume.
    auto const volume = _volume->getRecord();
    auto const tolerance = volume.getTolerance();
    instance.addProperty("Name", volume.getSerialNumber());
    instance.addProperty("NameFormat", uint16_t{2});
    instance.addProperty("ConsumableBlocks", uint64_t{0});
    instance.addProperty("BlockSize", uint64_t{volume.getBlockSize()});
    instance.addProperty("DeltaReservation", uint8_t{0});
    instance.addProperty("NumberOfBlocks", volume.getTotalBlocks());
    instance.addProperty("IsBasedOnUnderlyingRedundancy", false);
    instance.addProperty("FaultTolerance", static_cast<uint16_t>(tolerance));
    // The volume number is increased by one for display, so number 0 is shown as "Logical Volume
    // 1". The view class shows a position in the last known list instead, so the two numbers can
    // differ.
    instance.addProperty("ElementName", "Logical Volume " + std::to_string(volume.getLogicalVolumeNumber() + 1) + " (" +
                                            RilexLogicalDisk::toleranceToStr(tolerance) + ")");
    // Relies on the order of the enumeration: each tolerance that sorts after raid0 is reported as
    // true.
    instance.addProperty("NoSinglePointOfFailure", tolerance > RilexLogicalToleranceEnum::raid0);
    // If the RAID level has no defined redundancy, both properties are left out instead of being
    // set to 0.
    if (auto const redundancy = getRedundancy(tolerance)) {
        instance.addProperty("DataRedundancy", redundancy->data);
        instance.addProperty("PackageRedundancy", redundancy->package);
    }
    addStatus(instance, volume.getStatus());
    addFixedEnabledState(instance);
    instance.addProperty("ExtentStatus", makeUint16Array({getExtentStatus(volume.getStatus())}));
    addUnlessEmpty(instance, "OSName", volume.getOSName());
    instance.addProperty("StripeSize", static_cast<uint32_t>(volume.getStripeSize()));
    instance.addProperty("Accelerator", static_cast<uint16_t>(volume.getAcceleratorStatus()));
    instance.addProperty("Deleteable", volume.getDeleteable());
    if (volume.getPercentComplete() > 0)
        instance.addProperty("PercentComplete", static_cast<uint16_t>(volume.getPercentComplete()));
    instance.addProperty("LogicalVolumeType", static_cast<uint16_t>(volume.getLogicalVolumeType()));
    // Relies on the order of the enumeration: only volume types from data upwards have a related
    // LUN and a cache state.
    if (volume.getLogicalVolumeType() >= RilexLogicalDiskVolumeTypeEnum::data) {
        instance.addProperty("RelatedLUN", volume.getRelatedLUN());
        instance.addProperty("CacheVolumeCacheState", static_cast<uint16_t>(volume.getCacheVolumeCacheState()));
    }
}

} // namespace ZMV
