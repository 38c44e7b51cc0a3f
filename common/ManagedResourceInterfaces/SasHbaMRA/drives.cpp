#include "drives.h"

#include "DeviceConnection.h"
#include "boxes.h"
#include "hostTime.h"
#include "scsi.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

constexpr uint8_t characteristicsPage[] = {0x12, 1, 0xB1, 0, 64, 0};
constexpr uint8_t capacity10[] = {0x25, 0, 0, 0, 0, 0, 0, 0, 0, 0};
constexpr uint8_t capacity16[] = {0x9E, 0x10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 32, 0, 0};
constexpr uint8_t informationalExceptions[] = {0x4D, 0, 0x6F, 0, 0, 0, 0, 0, 64, 0};

SasDriveStatus getStatusAfterRemoval(SasDriveStatus status)
{
    using enum SasDriveStatus;
    switch (status) {
    case ok: return okGone;
    case failurePredicted: return failurePredictedGone;
    case unidentified: return unidentifiedGone;
    case failed: return failedGone;
    case wornOut: return wornOutGone;
    case notAuthentic: return notAuthenticGone;
    default: return status;
    }
}

// Returns true if the status of the drive is one of those for removed drives, such as okGone. These statuses and
// "other" are the only ones that getStatusAfterRemoval() returns unchanged.
bool isRemoved(SasPhyDrvRecord const& drive)
{
    return drive.driveStatus != SasDriveStatus::other && getStatusAfterRemoval(drive.driveStatus) == drive.driveStatus;
}

// Returns whether the adapter has listed its devices in this update. If not, hba.devices still contains an earlier
// list.
bool isDeviceListCurrent(SasHbaRecord const& hba)
{
    return !hba.devices.needsRetry();
}

// Returns true if the last attempt to read this status has failed, or if the status has never been read. Attempts whose
// failure storeStatusResponse() has ignored are not included.
bool isResponseMissing(PolledValue<SasDriveStatus> const& status)
{
    return status.needsRetry();
}

// Stores `status` in `target`. If `status` is std::nullopt because the drive didn't respond, stores a failure. But if
// the adapter couldn't list its devices either, ignores the failure, because the adapter may be its cause.
void storeStatusResponse(SasHbaRecord& hba, SasPhyDrvRecord const& drive, PolledValue<SasDriveStatus>& target,
                         std::optional<SasDriveStatus> status)
{
    if (status || isDeviceListCurrent(hba))
        storeReadResult(hba, target, status, "the drive at " + drive.locationText);
}

// Updates the vendor, the product and the firmware revision. Returns whether the drive responded to INQUIRY.
bool updateIdentity(SasHbaRecord& hba, DeviceConnection const& connection, SasPhyDrvRecord& drive)
{
    std::optional<SasDriveStatus> status;
    if (auto const response = connection.sendScsi(DeviceConnection::inquiry)) {
        auto const [vendor, product, revision] = scsi::parseInquiry(*response);
        drive.vendorId = scsi::trim(vendor);
        drive.productId =
            drive.vendorId.empty() ? "" : product.substr(std::min(product.find_first_not_of(' '), product.size()));
        drive.firmwareRevision = scsi::trim(revision);
        status = drive.vendorId.empty() ? SasDriveStatus::unidentified : SasDriveStatus::ok;
    }
    storeStatusResponse(hba, drive, drive.identityStatus, status);
    return status.has_value();
}

// Updates the capacity, and the status that shows whether the drive reports its capacity. This status reveals a drive
// that no longer spins up: such a drive still identifies itself, but doesn't report its capacity.
void updateCapacity(SasHbaRecord& hba, DeviceConnection const& connection, SasPhyDrvRecord& drive)
{
    std::optional<SasDriveStatus> status;
    std::optional<scsi::Capacity> capacity;
    if (auto const response = connection.sendScsi(capacity10)) {
        capacity = scsi::parseCapacity10(*response);
        status = SasDriveStatus::ok; // the drive spins, even if its capacity is too large for this response
    }
    if (!capacity)
        if (auto const response = connection.sendScsi(capacity16))
            capacity = scsi::parseCapacity16(*response);
    if (capacity) {
        drive.blockCount = capacity->blockCount;
        drive.blockSize = capacity->blockSize;
        drive.capacityMiB = static_cast<uint32_t>(capacity->blockCount * capacity->blockSize >> 20);
        status = drive.capacityMiB == 0 ? SasDriveStatus::failed : SasDriveStatus::ok;
    }
    storeStatusResponse(hba, drive, drive.capacityStatus, status);
}

void updateRotationAndSolidState(DeviceConnection const& connection, SasPhyDrvRecord& drive)
{
    auto const page = connection.sendScsi(characteristicsPage);
    if (!page)
        return;
    int const rate = scsi::parseRotationRate(*page);
    drive.solidState = rate == 1;
    drive.rotationalSpeed = 0;
    for (int const nominal : {7200, 10000, 15000})
        if (std::abs(rate - nominal) < 100)
            drive.rotationalSpeed = nominal;
}

void updateFailurePrediction(DeviceConnection const& connection, bool& failurePredicted)
{
    if (auto const page = connection.sendScsi(informationalExceptions))
        failurePredicted = scsi::isFailurePredicted(*page);
}

// Estimates how many hours are left until the drive is worn out, if it is used as much as before.
uint32_t estimateRemainingHours(host::SasWear const& wear)
{
    if (wear.enduranceUsed == 0)
        return SasPhyDrvRecord::notAvailable;
    auto const hours = int64_t{wear.powerOnHours} * 10000 / wear.enduranceUsed - wear.powerOnHours;
    return static_cast<uint32_t>(std::clamp<int64_t>(hours, 0, SasPhyDrvRecord::notAvailable));
}

SasWearStatus getWearStatus(host::SasWear const& wear)
{
    if (wear.enduranceUsed > 9999 && wear.wornOut)
        return SasWearStatus::wornOut;
    if (wear.enduranceUsed > 9799)
        return SasWearStatus::atEnd;
    if (wear.enduranceUsed > 9499)
        return SasWearStatus::nearEnd;
    return estimateRemainingHours(wear) <= 1367 ? SasWearStatus::shortLife : SasWearStatus::ok;
}

void updateWear(host::SasWear const& wear, SasPhyDrvRecord& drive)
{
    drive.powerOnHours = wear.powerOnHours;
    drive.enduranceUsed = wear.enduranceUsed;
    drive.lifeRemaining = estimateRemainingHours(wear);
    drive.wearStatus = getWearStatus(wear);
}

SasCarrierStatus getCarrierStatus(host::SasCarrier const& carrier, SasCarrierStatus previous)
{
    switch (carrier.authenticity) {
    case 0: return SasCarrierStatus::none;
    case 1: return SasCarrierStatus::authentic;
    case 255: return SasCarrierStatus::notAuthentic;
    default: return previous;
    }
}

void updateCarrier(std::optional<host::SasCarrier> const& carrier, SasPhyDrvRecord& drive)
{
    auto& status = drive.carrierAuthStatus;
    if (!carrier) {
        if (status == SasCarrierStatus::notRead)
            status = SasCarrierStatus::unavailable;
        return;
    }
    status = getCarrierStatus(*carrier, status);
    bool const authentic = status == SasCarrierStatus::authentic;
    drive.carrierAppFwRevision = authentic ? carrier->applicationRevision : 0;
    drive.carrierBootFwRevision = authentic ? carrier->bootLoaderRevision : 0;
}

// Updates what the adapter reports about a drive in its list of devices: whether the drive has failed, its wear, and
// the state of its carrier.
void updateReportedState(host::SasDevice const& device, SasPhyDrvRecord& drive)
{
    drive.reportedFailed = device.failed;
    if (device.wear)
        updateWear(*device.wear, drive);
    updateCarrier(device.carrier, drive);
}

void updateLocation(SasHbaRecord const& hba, host::SasDevice const& device, SasPhyDrvRecord& drive)
{
    auto const* const box = findBox(hba, device.enclosure);
    drive.port = getPortNameOrIndex(device);
    drive.boxNumber = box ? box->boxNumber : 0;
    drive.bay = device.bay;
    if (device.bay)
        drive.locationText = (box ? box->locationText : describePort(device)) + " Bay " + std::to_string(*device.bay);
    else
        drive.locationText = describePort(device) + " Device " + std::to_string(drive.phyDrvNumber);
    if (device.external)
        drive.placement = *device.external ? SasPlacement::external : SasPlacement::internal;
}

// Returns the last status that was read, or "other" if no status has been read yet. If the last two attempts to read
// the status have failed, returns statusIfNotResponding.
SasDriveStatus getLastStatus(PolledValue<SasDriveStatus> const& status, SasDriveStatus statusIfNotResponding)
{
    return status.hasFailedTwice() ? statusIfNotResponding : status.lastKnown().value_or(SasDriveStatus::other);
}

// Returns the status of the complete drive. It depends on the responses of the drive, its wear, its carrier, and on
// whether the adapter reports a failure.
SasDriveStatus determineStatus(SasPhyDrvRecord const& drive)
{
    using enum SasDriveStatus;
    auto const identity = getLastStatus(drive.identityStatus, unidentified);
    // A new drive identifies itself before it has spun up and can report its capacity.
    bool const mayBeSpinningUp =
        identity == ok && !drive.capacityStatus.lastKnown() && host::getMonotonicSeconds() < drive.spinUpDeadline;
    auto const capacity = getLastStatus(drive.capacityStatus, mayBeSpinningUp ? other : failed);
    // A failed drive keeps its status until it reports both its identity and its capacity again. Otherwise, its status
    // could change from "failed" to "unidentified" or back, and each change would raise an alert.
    bool const hadFailed = drive.driveStatus == unidentified || drive.driveStatus == failed;
    if (hadFailed && (isResponseMissing(drive.identityStatus) || isResponseMissing(drive.capacityStatus)))
        return drive.driveStatus;
    if (drive.reportedFailed || capacity == failed)
        return failed;
    if (identity == unidentified)
        return unidentified;
    if (drive.wearStatus == SasWearStatus::wornOut)
        return wornOut;
    if (drive.failurePredicted)
        return failurePredicted;
    if (drive.carrierAuthStatus == SasCarrierStatus::notAuthentic)
        return notAuthentic;
    return std::min(identity, capacity); // "other" until both the identity and the capacity have been reported
}

SasPhyDrvRecord& addDrive(SasHbaRecord& hba, host::SasAddress address)
{
    auto& drive = hba.phyDrvList.emplace_back();
    drive.phyDrvNumber = static_cast<uint32_t>(hba.phyDrvList.size());
    drive.sasAddress = address;
    drive.locationText = "Unknown (" + std::to_string(drive.phyDrvNumber) + ")";
    return drive;
}

// A drive in the adapter's list of devices.
struct PresentDrive {
    host::SasDevice const* device;
    std::string serialNumber;          // empty if the drive doesn't report its serial number
    SasPhyDrvRecord* record = nullptr; // null until findOrAddRecords() has been called
};

std::vector<PresentDrive> readPresentDrives(SasHbaRecord const& hba, std::vector<host::SasDevice> const& devices)
{
    std::vector<PresentDrive> drives;
    for (auto const& device : devices) {
        if (device.kind != host::SasDevice::Kind::sasDrive && device.kind != host::SasDevice::Kind::sataDrive)
            continue;
        auto const page = DeviceConnection(hba, device).sendScsi(DeviceConnection::serialNumberPage);
        drives.push_back({&device, page ? scsi::trim(scsi::parseSerialNumber(*page)) : ""});
    }
    return drives;
}

// How reliably a record matches a present drive. The most reliable match comes first.
enum class Match {
    sameAddress, // The drive has the address in the record, and is treated as the same drive.
    newAddress,  // The drive has the serial number in the record, but has been moved to another slot.
    possible,    // The drive has the address in the record, but may be another drive.
    none,        // The record describes another drive.
};

// Compares a present drive with a record. A SATA drive has the address of its slot, so its address changes when the
// drive is moved to another slot. Therefore, a SATA drive is also recognised by its serial number alone.
Match compare(SasHbaRecord const& hba, PresentDrive const& drive, SasPhyDrvRecord const& record)
{
    bool const isSata = drive.device->kind == host::SasDevice::Kind::sataDrive;
    bool const hasSameSerialNumber = !drive.serialNumber.empty() && drive.serialNumber == record.serialNumber;
    if (drive.device->address != record.sasAddress)
        return isSata && hasSameSerialNumber ? Match::newAddress : Match::none;
    if (hasSameSerialNumber)
        return Match::sameAddress;
    if (!drive.serialNumber.empty())
        return record.serialNumber.empty() ? Match::possible : Match::none;
    if (!isSata)
        return Match::sameAddress;
    if (isRemoved(record)) // The drive in this slot is probably a new one.
        return Match::none;
    // If several records contain the same serial number, this number can't show that a drive has been moved to another
    // slot. In this case, the drive in this slot keeps the record.
    bool const isUnique = std::ranges::count(hba.phyDrvList, record.serialNumber, &SasPhyDrvRecord::serialNumber) == 1;
    return isUnique ? Match::possible : Match::sameAddress;
}

bool isRecordOfAny(std::vector<PresentDrive> const& drives, SasPhyDrvRecord const& record)
{
    return std::ranges::find(drives, &record, &PresentDrive::record) != drives.end();
}

// Finds the record of each present drive. Adds records for new drives. If a record matches several drives, it belongs
// to the drive with the most reliable match.
void findOrAddRecords(SasHbaRecord& hba, std::vector<PresentDrive>& drives)
{
    for (auto const match : {Match::sameAddress, Match::newAddress, Match::possible})
        for (auto& drive : drives)
            for (auto& record : hba.phyDrvList)
                if (!drive.record && compare(hba, drive, record) == match && !isRecordOfAny(drives, record))
                    drive.record = &record;
    for (auto& drive : drives)
        if (!drive.record)
            drive.record = &addDrive(hba, drive.device->address);
}

// Sets the serial number of a drive. Before the drive reported this number, it may have had another record, without a
// serial number. This other record is marked as not listed, and volumes that refer to it now refer to `drive`.
void setSerialNumberAndMergeRecords(SasHbaRecord& hba, SasPhyDrvRecord& drive, std::string const& serialNumber)
{
    drive.serialNumber = serialNumber;
    for (auto& other : hba.phyDrvList) {
        if (other.sasAddress != drive.sasAddress || !other.serialNumber.empty())
            continue;
        other.listed = false;
        other.sasAddress = 0;
        for (auto& volume : hba.logDrvList)
            for (auto* const numbers : {&volume.memberDrives, &volume.spareDrives})
                std::ranges::replace(*numbers, other.phyDrvNumber, drive.phyDrvNumber);
    }
}

void updateDrive(SasHbaRecord& hba, host::SasDevice const& device, bool areNewDrivesHotPlugged, SasPhyDrvRecord& drive)
{
    DeviceConnection const connection(hba, device);
    drive.listed = true;
    drive.interface = device.kind == host::SasDevice::Kind::sataDrive ? SasInterface::sata : SasInterface::sas;
    drive.osDeviceName = device.osDeviceName;
    updateLocation(hba, device, drive);
    if (!drive.present)
        drive.spinUpDeadline = host::getMonotonicSeconds() + std::chrono::minutes(areNewDrivesHotPlugged ? 2 : 0);
    drive.present = true;
    bool const responds = updateIdentity(hba, connection, drive);
    updateCapacity(hba, connection, drive);
    // A drive has failed if it doesn't report its identity or its capacity. The requests in the following functions are
    // not essential: if one of them fails, the record keeps its previous values.
    updateRotationAndSolidState(connection, drive);
    updateFailurePrediction(connection, drive.failurePredicted);
    if (isDeviceListCurrent(hba)) // an earlier list may describe the previous drive in this slot
        updateReportedState(device, drive);
    drive.driveStatus = responds || hba.devices.current() ? determineStatus(drive) : SasDriveStatus::other;
}

void markAsRemoved(SasPhyDrvRecord& drive)
{
    // Each status except "other" has a counterpart for removed drives, such as okGone. If a drive with the status
    // "other" has responded before, use the counterpart of "unidentified", so that the caller notices the removal.
    bool const hasResponded = drive.identityStatus.lastKnown().has_value();
    auto const status = getStatusAfterRemoval(
        hasResponded && drive.driveStatus == SasDriveStatus::other ? SasDriveStatus::unidentified : drive.driveStatus);
    drive.listed = drive.listed && status != drive.driveStatus;
    drive.driveStatus = status;
    drive.identityStatus = {};
    drive.capacityStatus = {};
}

} // namespace

void updateDrives(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices, bool areNewDrivesHotPlugged)
{
    auto presentDrives = readPresentDrives(hba, devices);
    findOrAddRecords(hba, presentDrives);
    bool hasUnidentifiedNewDrive = false;
    for (auto const& [device, serialNumber, record] : presentDrives) {
        hasUnidentifiedNewDrive |= serialNumber.empty() && !record->present;
        record->sasAddress = device->address;
        hba.drivesByAddress[device->address] = record;
        if (!serialNumber.empty())
            setSerialNumberAndMergeRecords(hba, *record, serialNumber);
        updateDrive(hba, *device, areNewDrivesHotPlugged, *record);
    }
    for (auto& drive : hba.phyDrvList) {
        if (isRecordOfAny(presentDrives, drive))
            continue;
        bool const wasPresent = std::exchange(drive.present, false);
        bool const isRecognisedInAnySlot = drive.interface == SasInterface::sata && !drive.serialNumber.empty();
        // The drive may have been moved to another slot, where it doesn't report its serial number yet. Wait for one
        // more update before the drive is marked as removed.
        if (wasPresent && isRecognisedInAnySlot && hasUnidentifiedNewDrive)
            continue;
        markAsRemoved(drive);
    }
}

void updateTapeCondition(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices)
{
    hba.tapeCondition = SasCondition::other;
    for (auto const& device : devices) {
        if (device.kind != host::SasDevice::Kind::tape)
            continue;
        auto& failurePredicted = hba.tapeFailurePredictions[device.address];
        updateFailurePrediction(DeviceConnection(hba, device), failurePredicted);
        auto const condition = device.failed      ? SasCondition::failed
                               : failurePredicted ? SasCondition::degraded
                                                  : SasCondition::ok;
        hba.tapeCondition = std::max(hba.tapeCondition, condition);
    }
}

SasPhyDrvRecord& findOrAddDriveAt(SasHbaRecord& hba, host::SasAddress address)
{
    auto const isMissingOrMoved = [&](SasPhyDrvRecord const* drive) { return !drive || drive->sasAddress != address; };
    auto& drive = hba.drivesByAddress[address];
    // If the drive that was last seen at this address is in another slot now, it may have been here only for a test. In
    // this case, the volume still refers to the drive that it used before.
    if (isMissingOrMoved(drive))
        drive = hba.membersByAddress[address];
    if (isMissingOrMoved(drive))
        drive = &addDrive(hba, address);
    return *drive;
}
