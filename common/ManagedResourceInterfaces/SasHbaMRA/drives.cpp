#include "drives.h"

#include "boxes.h"
#include "hostTime.h"
#include "questions.h"
#include "scsi.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <utility>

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
    return drive.driveStatus != SasDriveStatus::other && whenGone(drive.driveStatus) == drive.driveStatus;
}

// Notes what an answer tells of how a drive is, or that there is none.
void takeStatus(SasHbaRecord& hba, SasPhyDrvRecord const& drive, Reading<SasDriveStatus>& reading,
                std::optional<SasDriveStatus> status)
{
    if (status || !hba.devices.isOpen()) // else it may be the adapter that is silent
        take(hba, reading, status, "the drive at " + drive.locationText);
}

// Whether it answers. Only this question and that for its capacity tell that a drive has failed by not answering;
// whatever else it leaves open stays as it was.
bool updateIdentity(SasHbaRecord& hba, Respondent const& ask, SasPhyDrvRecord& drive)
{
    std::optional<SasDriveStatus> status;
    if (auto const answer = ask(Respondent::inquiry)) {
        auto const [vendor, product, revision] = scsi::readInquiry(*answer);
        drive.vendorId = scsi::trimmed(vendor);
        drive.productId =
            drive.vendorId.empty() ? "" : product.substr(std::min(product.find_first_not_of(' '), product.size()));
        drive.firmwareRevision = scsi::trimmed(revision);
        status = drive.vendorId.empty() ? SasDriveStatus::silent : SasDriveStatus::ok;
    }
    takeStatus(hba, drive, drive.identity, status);
    return status.has_value();
}

// A drive that no longer spins up says what it is, but not how large.
void updateCapacity(SasHbaRecord& hba, Respondent const& ask, SasPhyDrvRecord& drive)
{
    std::optional<SasDriveStatus> status;
    std::optional<scsi::Capacity> capacity;
    if (auto const answer = ask(capacity10)) {
        capacity = scsi::readCapacity10(*answer);
        status = SasDriveStatus::ok; // it spins, though it may be too large for this answer
    }
    if (!capacity)
        if (auto const answer = ask(capacity16))
            capacity = scsi::readCapacity16(*answer);
    if (capacity) {
        drive.blockCount = capacity->blockCount;
        drive.blockSize = capacity->blockSize;
        drive.capacityMiB = static_cast<uint32_t>(capacity->blockCount * capacity->blockSize >> 20);
        status = drive.capacityMiB == 0 ? SasDriveStatus::failed : SasDriveStatus::ok;
    }
    takeStatus(hba, drive, drive.capacity, status);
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

void updateFailurePrediction(Respondent const& ask, bool& failurePredicted)
{
    if (auto const page = ask(informationalExceptions))
        failurePredicted = scsi::readFailurePrediction(*page);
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

SasCarrierStatus carrierStatusOf(host::SasCarrier const& carrier, SasCarrierStatus before)
{
    switch (carrier.answer) {
    case 0: return SasCarrierStatus::none;
    case 1: return SasCarrierStatus::authentic;
    case 255: return SasCarrierStatus::notAuthentic;
    default: return before;
    }
}

void updateCarrier(std::optional<host::SasCarrier> const& carrier, SasPhyDrvRecord& drive)
{
    auto& status = drive.carrierAuthStatus;
    if (!carrier) {
        if (status == SasCarrierStatus::notRead)
            status = SasCarrierStatus::silent;
        return;
    }
    status = carrierStatusOf(*carrier, status);
    bool const authentic = status == SasCarrierStatus::authentic;
    drive.carrierAppFwRevision = authentic ? carrier->applicationRevision : 0;
    drive.carrierBootFwRevision = authentic ? carrier->bootLoaderRevision : 0;
}

// What the adapter's list tells of how a drive is.
void takeReport(host::SasDevice const& device, SasPhyDrvRecord& drive)
{
    drive.reportedFailed = device.failed;
    if (device.wear)
        updateWear(*device.wear, drive);
    updateCarrier(device.carrier, drive);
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

SasDriveStatus statusOf(Reading<SasDriveStatus> const& reading, SasDriveStatus whenSilent)
{
    return reading.isSilent() ? whenSilent : reading.last().value_or(SasDriveStatus::other);
}

SasDriveStatus statusOf(SasPhyDrvRecord const& drive)
{
    using enum SasDriveStatus;
    auto const identity = statusOf(drive.identity, silent);
    // A new one says what it is before it spins.
    bool const mayYetSpinUp = identity == ok && !drive.capacity.last() && host::now() < drive.spinsUpUntil;
    auto const capacity = statusOf(drive.capacity, mayYetSpinUp ? other : failed);
    // One that has failed works again when it answers; that it fails in another way, too, is no news.
    bool const hadFailed = drive.driveStatus == silent || drive.driveStatus == failed;
    if (hadFailed && (drive.identity.isOpen() || drive.capacity.isOpen()))
        return drive.driveStatus;
    if (drive.reportedFailed || capacity == failed)
        return failed;
    if (identity == silent)
        return silent;
    if (drive.wearStatus == SasWearStatus::wornOut)
        return wornOut;
    if (drive.failurePredicted)
        return failurePredicted;
    if (drive.carrierAuthStatus == SasCarrierStatus::notAuthentic)
        return notAuthentic;
    return std::min(identity, capacity); // "other" until both are told
}

using Drives = std::set<SasPhyDrvRecord const*>;

SasPhyDrvRecord& addDrive(SasHbaRecord& hba, host::SasAddress address)
{
    auto& drive = hba.phyDrvList.emplace_back();
    drive.phyDrvNumber = static_cast<uint32_t>(hba.phyDrvList.size());
    drive.sasAddress = address;
    drive.locationText = "Unknown (" + std::to_string(drive.phyDrvNumber) + ")";
    return drive;
}

// The record of a drive that is there; no two drives share one. A SATA drive has the address of its slot, so it may
// have had another one, and there may have been others at this one.
SasPhyDrvRecord& recordOf(SasHbaRecord& hba, host::SasDevice const& device, std::string const& serialNumber,
                          Drives const& taken)
{
    bool const isSata = device.kind == host::SasDevice::Kind::sataDrive;
    auto const isHere = [&](auto const& drive) { return drive.sasAddress == device.address; };
    auto const isNamed = [&](auto const& drive) { return !serialNumber.empty() && drive.serialNumber == serialNumber; };
    auto const mayBe = [&](auto const& drive) {
        return serialNumber.empty() ? !isSata || !hasGone(drive) : drive.serialNumber.empty();
    };
    auto const find = [&](auto const& isIt) {
        auto const found = std::ranges::find_if(
            hba.phyDrvList, [&](auto const& drive) { return !taken.contains(&drive) && isIt(drive); });
        return found == hba.phyDrvList.end() ? nullptr : &*found;
    };
    auto* drive = find([&](auto const& each) { return isHere(each) && isNamed(each); });
    if (!drive && isSata)
        drive = find(isNamed);
    if (!drive)
        drive = find([&](auto const& each) { return isHere(each) && mayBe(each); });
    return drive ? *drive : addDrive(hba, device.address);
}

// A drive that tells its serial number takes the place of a record that it had before without one: volumes may count on
// that.
void setSerialNumber(SasHbaRecord& hba, SasPhyDrvRecord& drive, std::string const& serialNumber)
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

// A drive that is there, with the serial number that it tells now, or none.
struct PresentDrive {
    host::SasDevice const* device;
    std::string serialNumber;
    int turn; // to look for its record
};

// One that is where it was comes first: another one elsewhere may tell the same serial number. A SATA drive that tells
// none comes last: what was in its slot may tell its number elsewhere. Drives that share a number are known by their
// slots.
int turnOf(SasHbaRecord const& hba, host::SasDevice const& device, std::string const& serialNumber)
{
    for (auto const& drive : hba.phyDrvList) {
        if (drive.sasAddress != device.address)
            continue;
        if (drive.serialNumber == serialNumber)
            return 0;
        if (serialNumber.empty() && !hasGone(drive)) {
            bool const isAlone =
                std::ranges::count(hba.phyDrvList, drive.serialNumber, &SasPhyDrvRecord::serialNumber) == 1;
            return device.kind == host::SasDevice::Kind::sataDrive && isAlone ? 2 : 0;
        }
    }
    return 1;
}

std::vector<PresentDrive> drivesAmong(SasHbaRecord const& hba, std::vector<host::SasDevice> const& devices)
{
    std::vector<PresentDrive> drives;
    for (auto const& device : devices) {
        if (device.kind != host::SasDevice::Kind::sasDrive && device.kind != host::SasDevice::Kind::sataDrive)
            continue;
        auto const page = Respondent(hba, device)(Respondent::serialNumberPage);
        auto const serialNumber = page ? scsi::trimmed(scsi::readSerialNumber(*page)) : "";
        drives.push_back({&device, serialNumber, turnOf(hba, device, serialNumber)});
    }
    std::ranges::stable_sort(drives, {}, &PresentDrive::turn);
    return drives;
}

void updateDrive(SasHbaRecord& hba, host::SasDevice const& device, bool atWork, SasPhyDrvRecord& drive)
{
    Respondent const ask(hba, device);
    drive.listed = true;
    drive.interface = device.kind == host::SasDevice::Kind::sataDrive ? SasInterface::sata : SasInterface::sas;
    drive.osDeviceName = device.osDeviceName;
    updatePlace(hba, device, drive);
    if (!drive.spinsUpUntil) // it has come
        drive.spinsUpUntil = host::now() + std::chrono::minutes(atWork ? 2 : 0);
    bool const answers = updateIdentity(hba, ask, drive);
    updateCapacity(hba, ask, drive);
    updateSpeed(ask, drive);
    updateFailurePrediction(ask, drive.failurePredicted);
    if (!hba.devices.isOpen()) // else this may be told of another drive, which was here before
        takeReport(device, drive);
    drive.driveStatus = answers || hba.devices.now() ? statusOf(drive) : SasDriveStatus::other;
}

void markAsGone(SasPhyDrvRecord& drive)
{
    bool const wasThere = drive.identity.last().has_value();
    auto const status =
        whenGone(wasThere && drive.driveStatus == SasDriveStatus::other ? SasDriveStatus::silent : drive.driveStatus);
    drive.listed = drive.listed && status != drive.driveStatus;
    drive.driveStatus = status;
    drive.identity = {};
    drive.capacity = {};
}

} // namespace

void updateDrives(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices, bool atWork)
{
    Drives present;
    bool mayHaveMoved = false; // a missing SATA drive: one that has just come doesn't tell its number yet
    for (auto const& [device, serialNumber, turn] : drivesAmong(hba, devices)) {
        auto& drive = recordOf(hba, *device, serialNumber, present);
        mayHaveMoved |= serialNumber.empty() && !drive.spinsUpUntil;
        drive.sasAddress = device->address;
        hba.drivesByAddress[device->address] = &drive;
        if (!serialNumber.empty())
            setSerialNumber(hba, drive, serialNumber);
        updateDrive(hba, *device, atWork, drive);
        present.insert(&drive);
    }
    for (auto& drive : hba.phyDrvList) {
        if (present.contains(&drive))
            continue;
        bool const wasThere = std::exchange(drive.spinsUpUntil, {}).has_value(); // in the last pass
        bool const isKnownAnywhere = drive.interface == SasInterface::sata && !drive.serialNumber.empty();
        if (wasThere && isKnownAnywhere && mayHaveMoved)
            continue; // the next one tells
        markAsGone(drive);
    }
}

void updateTapes(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices)
{
    hba.tapeCondition = SasCondition::other;
    for (auto const& device : devices) {
        if (device.kind != host::SasDevice::Kind::tape)
            continue;
        auto& failurePredicted = hba.failingTapes[device.address];
        updateFailurePrediction(Respondent(hba, device), failurePredicted);
        auto const condition = device.failed      ? SasCondition::failed
                               : failurePredicted ? SasCondition::degraded
                                                  : SasCondition::ok;
        hba.tapeCondition = std::max(hba.tapeCondition, condition);
    }
}

SasPhyDrvRecord& driveAt(SasHbaRecord& hba, host::SasAddress address)
{
    auto const isElsewhere = [&](SasPhyDrvRecord const* drive) { return !drive || drive->sasAddress != address; };
    auto& drive = hba.drivesByAddress[address];
    if (isElsewhere(drive)) // it may only have been tried here
        drive = hba.membersByAddress[address];
    if (isElsewhere(drive))
        drive = &addDrive(hba, address);
    return *drive;
}
