/*
 * Publishes the current record of a drive as the properties of its instance. The record is fetched
 * once and handed to the helpers, so that status, usage and carrier data belong to the same state.
 * Properties for wear and for carrier authentication appear only if the drive supports them.
 */
#include "ZMV_VZDiskDrive.h"

#include "driveStatus.h"

namespace ZMV {

namespace {

void addUsageAndWear(CmpiCpp::CmpiInstance& instance, RilexPhysicalDisk const& drive)
{
    auto const hours = drive.getTotalPowerOnHours();
    // The hours go into one of two properties: drives without a gas gauge get TotalPowerOnHours
    // and no wear data, the others get SSDTotalPowerOnHours.
    if (!drive.getSupportsGasGauge()) {
        instance.addProperty("TotalPowerOnHours", hours);
        return;
    }
    instance.addProperty("SSDTotalPowerOnHours", hours);
    instance.addProperty("SSDPercentageEnduranceUsed", static_cast<uint64_t>(drive.getPercentEnduranceUsed()));
    // The remaining life is published in days, or as the greatest 64-bit number if there is no wear yet.
    instance.addProperty("SSDLifeRemaining", static_cast<uint64_t>(drive.getLifeRemaining()));
    instance.addProperty("SSDWearStatus", static_cast<uint16_t>(drive.getSSDWearStatus()));
}

void addCarrierStatus(CmpiCpp::CmpiInstance& instance, RilexPhysicalDisk const& drive)
{
    // Without support, the status property is left out instead of being set to unknown.
    if (!supportsCarrierAuthentication(drive))
        return;
    auto const status = drive.getTallowCarrierAuthStatus();
    instance.addProperty("TallowDriveCarrierAuthStatus", static_cast<uint16_t>(status));
    // The additional text is published only with the failed status.
    if (status == RilexPhysicalDiskAuthStatusEnum::failed)
        instance.addProperty("OtherTallowDriveCarrierAuthStatus", drive.getTallowCarrierOtherAuthStatus());
}

} // namespace

Identifiable::Drives ZMV_VZDiskDrive::getDrives() const
{
    // Returns the current record, not the initial one, together with the hardware of the
    // controller to which the drive belongs.
    return {_drive->controller.hardware, {_drive->getRecord()}};
}

void ZMV_VZDiskDrive::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const drive = _drive->getRecord();
    instance.addProperty("Name", drive.getSerialNumber());
    instance.addProperty("ElementName", describeLocation(drive));
    addHealthAndOperationalStatus(instance, getDriveStatusMeaning(drive));
    addFixedEnabledState(instance);
    addUsageAndWear(instance, drive);
    instance.addProperty("DriveConfiguration", static_cast<uint16_t>(drive.getConfiguration()));
    instance.addProperty("DriveHasMNPData", drive.hasMNPData());
    instance.addProperty("DriveInterface", static_cast<uint16_t>(drive.getInterface()));
    instance.addProperty("DrivePlacement", static_cast<uint16_t>(drive.getPlacement()));
    instance.addProperty("DriveRotationalSpeed", drive.getDriveRotationalSpeed());
    instance.addProperty("NegotiatedDataWidth", static_cast<uint32_t>(drive.getNegotiatedWidth()));
    instance.addProperty("NegotiatedSpeed", drive.getNegotiatedSpeed());
    addCarrierStatus(instance, drive);
}

} // namespace ZMV
