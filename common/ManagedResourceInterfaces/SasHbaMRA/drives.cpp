#include "drives.h"

#include "Respondent.h"
#include "boxes.h"
#include "scsi.h"

#include <algorithm>
#include <cstdlib>
#include <set>

namespace {

constexpr uint8_t characteristicsPage[] = {0x12, 1, 0xB1, 0, 64, 0};
constexpr uint8_t capacity10[] = {0x25, 0, 0, 0, 0, 0, 0, 0, 0, 0};
constexpr uint8_t capacity16[] = {0x9E, 0x10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 32, 0, 0};
constexpr uint8_t informationalExceptions[] = {0x4D, 0, 0x6F, 0, 0, 0, 0, 0, 64, 0};

SasDriveStatus whenGone(SasDriveStatus status)
{
    using enum SasDriveStatus;
    switch (status) {
    case ok: return okGone;
    case failurePredicted: return failurePredictedGone;
    case silent: return silentGone;
    case failed: return failedGone;
    case wornOut: return wornOutGone;
    case notAuthentic: return notAuthenticGone;
    default: return status;
    }
}

bool hasGone(SasPhyDrvRecord const& drive)
{
    return whenGone(drive.driveStatus) == drive.driveStatus;
}

// Whether it says what it is.
bool updateIdentity(Respondent const& ask, SasPhyDrvRecord& drive)
{
    auto const answer = ask(Respondent::inquiry);
    if (!answer)
        return false;
    auto const [vendor, product, revision] = scsi::readInquiry(*answer);
    drive.vendorId = scsi::trimmed(vendor);
    drive.productId =
        drive.vendorId.empty() ? "" : product.substr(std::min(product.find_first_not_of(' '), product.size()));
    drive.firmwareRevision = scsi::trimmed(revision);
    return !drive.vendorId.empty();
}

scsi::Capacity readCapacity(Respondent const& ask)
{
    auto const answer = ask(capacity10);
    auto const capacity = answer ? scsi::readCapacity10(*answer) : scsi::Capacity{};
    if (capacity)
        return *capacity;
    auto const longAnswer = ask(capacity16);
    return longAnswer ? scsi::readCapacity16(*longAnswer) : scsi::Capacity{};
}

void updateCapacity(Respondent const& ask, SasPhyDrvRecord& drive)
{
    auto const [blockCount, blockSize] = readCapacity(ask);
    drive.blockCount = blockCount;
    drive.blockSize = blockSize;
    drive.capacityMiB = static_cast<uint32_t>(blockCount * blockSize >> 20);
}

void updateSpeed(Respondent const& ask, SasPhyDrvRecord& drive)
{
    auto const page = ask(characteristicsPage);
    if (!page)
        return;
    int const rate = scsi::readRotationRate(*page);
    drive.solidState = rate == 1;
    drive.rotationalSpeed = 0;
    for (int const usual : {7200, 10000, 15000})
        if (std::abs(rate - usual) < 100)
            drive.rotationalSpeed = usual;
}

bool predictsFailure(Respondent const& ask)
{
    auto const page = ask(informationalExceptions);
    return page && scsi::readFailurePrediction(*page);
}

// In hours, at the rate at which it has been used so far.
uint32_t lifeRemaining(host::SasWear const& wear)
{
    if (wear.enduranceUsed == 0)
        return SasPhyDrvRecord::notAvailable;
    auto const hours = int64_t{wear.powerOnHours} * 10000 / wear.enduranceUsed - wear.powerOnHours;
    return static_cast<uint32_t>(std::clamp<int64_t>(hours, 0, SasPhyDrvRecord::notAvailable));
}

SasWearStatus wearStatusOf(host::SasWear const& wear)
{
    if (wear.enduranceUsed > 9999 && wear.wornOut)
        return SasWearStatus::wornOut;
    if (wear.enduranceUsed > 9799)
        return SasWearStatus::atEnd;
    if (wear.enduranceUsed > 9499)
        return SasWearStatus::nearEnd;
    return lifeRemaining(wear) <= 1367 ? SasWearStatus::shortLife : SasWearStatus::ok;
}

void updateWear(host::SasWear const& wear, SasPhyDrvRecord& drive)
{
    drive.powerOnHours = wear.powerOnHours;
    drive.enduranceUsed = wear.enduranceUsed;
    drive.lifeRemaining = lifeRemaining(wear);
    drive.wearStatus = wearStatusOf(wear);
}

SasCarrierStatus carrierStatusOf(std::optional<host::SasCarrier> const& carrier, SasCarrierStatus before)
{
    if (!carrier)
        return SasCarrierStatus::silent;
    switch (carrier->answer) {
    case 0: return SasCarrierStatus::none;
    case 1: return SasCarrierStatus::authentic;
    case 255: return SasCarrierStatus::notAuthentic;
    default: return before;
    }
}

void updateCarrier(std::optional<host::SasCarrier> const& carrier, SasPhyDrvRecord& drive)
{
    drive.carrierAuthStatus = carrierStatusOf(carrier, drive.carrierAuthStatus);
    auto const authentic = drive.carrierAuthStatus == SasCarrierStatus::authentic;
    drive.carrierAppFwRevision = authentic ? carrier->applicationRevision : 0;
    drive.carrierBootFwRevision = authentic ? carrier->bootLoaderRevision : 0;
}

void updatePlace(SasHbaRecord const& hba, host::SasDevice const& device, SasPhyDrvRecord& drive)
{
    auto const* const box = findBox(hba, device.enclosure);
    drive.port = portName(device);
    drive.boxNumber = box ? box->boxNumber : 0;
    drive.bay = device.bay;
    if (device.bay)
        drive.locationText = (box ? box->locationText : portText(device)) + " Bay " + std::to_string(*device.bay);
    else
        drive.locationText = portText(device) + " Device " + std::to_string(drive.phyDrvNumber);
    if (device.external)
        drive.placement = *device.external ? SasPlacement::external : SasPlacement::internal;
}

SasDriveStatus statusOf(Respondent const& ask, host::SasDevice const& device, SasPhyDrvRecord const& drive)
{
    if (device.failed || drive.capacityMiB == 0)
        return SasDriveStatus::failed;
    if (drive.wearStatus == SasWearStatus::wornOut)
        return SasDriveStatus::wornOut;
    if (predictsFailure(ask))
        return SasDriveStatus::failurePredicted;
    return drive.carrierAuthStatus == SasCarrierStatus::notAuthentic ? SasDriveStatus::notAuthentic
                                                                     : SasDriveStatus::ok;
}

SasPhyDrvRecord const& updateDrive(SasHbaRecord& hba, host::SasDevice const& device)
{
    Respondent const ask(hba, device);
    auto const page = ask(Respondent::serialNumberPage);
    auto const serialNumber = page ? scsi::trimmed(scsi::readSerialNumber(*page)) : "";
    auto& drive = driveAt(hba, device.address, serialNumber);
    drive.listed = true;
    if (!serialNumber.empty())
        drive.serialNumber = serialNumber;
    drive.interface = device.kind == host::SasDevice::Kind::sataDrive ? SasInterface::sata : SasInterface::sas;
    drive.osDeviceName = device.osDeviceName;
    updatePlace(hba, device, drive);
    updateCapacity(ask, drive);
    updateSpeed(ask, drive);
    if (device.wear)
        updateWear(*device.wear, drive);
    updateCarrier(device.carrier, drive);
    drive.driveStatus = updateIdentity(ask, drive) ? statusOf(ask, device, drive) : SasDriveStatus::silent;
    return drive;
}

} // namespace

void updateDrives(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices)
{
    std::set<SasPhyDrvRecord const*> present;
    for (auto const& device : devices)
        if (device.kind == host::SasDevice::Kind::sasDrive || device.kind == host::SasDevice::Kind::sataDrive)
            present.insert(&updateDrive(hba, device));
    for (auto& drive : hba.phyDrvList) {
        if (present.contains(&drive))
            continue;
        drive.listed = drive.listed && !hasGone(drive);
        drive.driveStatus = whenGone(drive.driveStatus);
    }
}

void updateTapes(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices)
{
    hba.tapeCondition = SasCondition::other;
    for (auto const& device : devices) {
        if (device.kind != host::SasDevice::Kind::tape)
            continue;
        auto const condition = device.failed                              ? SasCondition::failed
                               : predictsFailure(Respondent(hba, device)) ? SasCondition::degraded
                                                                          : SasCondition::ok;
        hba.tapeCondition = std::max(hba.tapeCondition, condition);
    }
}

SasPhyDrvRecord& driveAt(SasHbaRecord& hba, host::SasAddress address, std::string const& serialNumber)
{
    auto const isIt = [&](SasPhyDrvRecord const& drive) {
        return drive.sasAddress == address &&
               (serialNumber.empty() || drive.serialNumber.empty() || drive.serialNumber == serialNumber);
    };
    SasPhyDrvRecord* found = nullptr;
    for (auto& drive : hba.phyDrvList)
        if (isIt(drive) && (!found || hasGone(*found)))
            found = &drive;
    if (found)
        return *found;
    auto& drive = hba.phyDrvList.emplace_back();
    drive.phyDrvNumber = static_cast<uint32_t>(hba.phyDrvList.size());
    drive.sasAddress = address;
    drive.locationText = "Unknown (" + std::to_string(drive.phyDrvNumber) + ")";
    return drive;
}
