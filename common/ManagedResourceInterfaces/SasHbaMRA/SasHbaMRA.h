// Reads the SAS host bus adapters of the server and the devices behind them.
//
//     SasListControl control;
//     CreateSasLists(control);
//     UpdateSasData(control); // updates all records; call this whenever you need the current state
//     for (auto const& hba : control.hbaList)
//
// Records are never moved or deleted while `control` exists. If a device is removed, its record remains, but `listed`
// becomes false. If the device returns, its record is listed again, with the same number.
//
// If a value can't be read, its record keeps the previous value, and the device stays listed. A status that can't be
// read in two updates in a row becomes "other". Drives are an exception, as long as the adapter responds: if a drive
// doesn't identify itself in two updates in a row, its status becomes "unidentified". If a drive doesn't report its
// capacity in two updates in a row, its status becomes "failed".
//
// Members whose names begin with "prev" are only used by the caller. They hold the last status that the caller has
// seen, or 0. In the records, members of the type PolledValue are only used by this library.
#pragma once

#include "PolledValue.h"
#include "sas.h"

#include <chrono>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

enum class SasCondition : uint8_t { other = 1, ok, degraded, failed };

enum class SasRaidLevel : uint8_t { other = 1, raid0, raid1, raid01, raid5, raid15, plainVolume };
enum class SasLogDrvStatus : uint8_t { other = 1, ok, degraded, rebuilding, failed, missing };

// A volume on the drives of an adapter: a RAID set or a plain volume.
struct SasLogDrvRecord {
    uint32_t logDrvNumber = 0; // unique within the adapter, starting from 1
    bool listed = false;       // false if the volume has never been read, or has been deleted
    PolledValue<SasLogDrvStatus> status;
    SasLogDrvStatus logDrvStatus = SasLogDrvStatus::other;
    SasLogDrvStatus prevLogDrvStatus = {};
    SasRaidLevel raidLevel = {}; // 0: not read yet
    uint32_t capacityMiB = 0;
    std::vector<uint32_t> memberDrives; // values of phyDrvNumber
    std::vector<uint32_t> spareDrives;  // values of phyDrvNumber
    uint32_t rebuildingDrive = 0;       // value of phyDrvNumber; 0: none
    std::string osDeviceName;           // for example "/dev/sg3"; empty if the volume is not visible to the host

    SasCondition getCondition() const;
};

// The values that end in "Gone" are for drives that have been removed. They also contain the last status before the
// removal: okGone means that the status of the removed drive was "ok".
enum class SasDriveStatus : uint8_t {
    other = 1, // unknown: not read yet, or the adapter doesn't respond
    ok,
    failurePredicted,
    unidentified, // the drive doesn't respond to INQUIRY, or reports no vendor
    failed,       // the adapter reports a failure, or the drive reports no capacity
    okGone,
    failurePredictedGone,
    unidentifiedGone, // the last status was "unidentified" or "other"
    failedGone,
    wornOut,
    wornOutGone,
    notAuthentic, // the drive carrier is not authentic
    notAuthenticGone
};
enum class SasInterface : uint8_t { other = 1, sas, sata };
enum class SasPlacement : uint8_t { unknown = 1, internal, external };
// Clients see the numbers of SasDriveUsage, SasWearStatus and SasCarrierStatus, so these numbers must not change.
enum class SasDriveUsage : uint8_t { member = 2, spare, unassigned };
enum class SasWearStatus : uint8_t { unknown = 1, ok, shortLife, nearEnd, atEnd, wornOut };
enum class SasCarrierStatus : uint8_t { notRead, unavailable, none, notAuthentic, authentic };

struct SasPhyDrvRecord {
    static constexpr uint32_t notAvailable = 0xFFFFFFFF;

    uint32_t phyDrvNumber = 0; // unique within the adapter, starting from 1
    // True if the drive is present or belongs to a volume. A removed drive stays listed for one more update, so that
    // the caller can see its last status.
    bool listed = true;
    PolledValue<SasDriveStatus> identityStatus; // "ok" if the drive identifies itself, otherwise "unidentified"
    PolledValue<SasDriveStatus> capacityStatus; // "ok" if the drive reports its capacity, otherwise "failed"
    // True if the drive is in the adapter's last list of devices. If a drive belongs to a volume and is removed, it is
    // no longer present, but stays listed.
    bool present = false;
    // Until this time, a new drive that doesn't report its capacity may still be spinning up. After this time, the
    // drive is considered failed.
    std::chrono::seconds spinUpDeadline = {};
    SasDriveStatus driveStatus = SasDriveStatus::other;
    SasDriveStatus prevDriveStatus = {};
    SasDriveUsage driveUsage = SasDriveUsage::unassigned;
    bool belongedToVolume = false; // true if a volume used the drive when the drive was last present
    bool rebuilding = false;
    uint64_t sasAddress = 0;
    std::string serialNumber;
    std::string name; // the serial number, or the address if another drive already has this name
    std::string vendorId;
    std::string productId; // padded with blanks: "DK0072          "; empty if there is no vendorId
    std::string firmwareRevision;
    // For example "Port 1I Box 1 Bay 4", or "Port 1I Bay 4" if the drive is not in an enclosure. If the bay is unknown,
    // the text contains phyDrvNumber instead: "Port 1I Device 4", or "Unknown (4)" if the drive was never present.
    std::string locationText;
    std::string port;       // "1I", or a number if the port has no name; empty if the drive was never present
    uint32_t boxNumber = 0; // number of the enclosure that holds the drive; 0: not in an enclosure
    std::optional<uint32_t> bay;
    std::string osDeviceName;
    SasInterface interface = SasInterface::other;
    SasPlacement placement = SasPlacement::unknown;
    bool reportedFailed = false; // true if the adapter reports that the drive has failed
    bool failurePredicted = false;
    uint32_t blockSize = 0;       // 0: not read yet
    uint64_t blockCount = 0;      // 0: not read yet
    uint32_t capacityMiB = 0;     // 0: not read yet
    uint32_t rotationalSpeed = 0; // 7200, 10000 or 15000; 0: unknown or another value
    bool solidState = false;
    SasWearStatus wearStatus = SasWearStatus::unknown;
    uint32_t powerOnHours = notAvailable;
    uint32_t enduranceUsed = notAvailable; // hundredths of a per cent
    uint32_t lifeRemaining = notAvailable; // hours
    SasCarrierStatus carrierAuthStatus = SasCarrierStatus::notRead;
    uint8_t carrierAppFwRevision = 0;  // 0 unless the carrier is authentic
    uint8_t carrierBootFwRevision = 0; // 0 unless the carrier is authentic

    std::string formatAddress() const; // returns 16 hexadecimal digits, such as "500000000000000A"
};

enum class SasFanStatus : uint8_t { unknown = 1, ok, failed, none, degraded };
enum class SasTempSensorStatus : uint8_t { unknown = 1, ok, warning, critical, none };
enum class SasPowerStatus : uint8_t { unknown = 1, redundant, degraded, failed, notRedundant };

// An enclosure with drives. Clients know it as a box, for example "Port 1E Box 1".
struct SasBoxRecord {
    uint32_t boxNumber = 0; // unique within the adapter, starting from 1
    bool listed = true;
    PolledValue<SasCondition> condition;
    uint64_t sasAddress = 0;
    std::string vendorId;
    std::string productId;
    std::string productRevision;
    std::string serialNumber;
    std::string locationText; // "Port 1E Box 1", or "Index 2 Box 1" if the port has no name
    std::string port;
    uint32_t driveBayCount = 1;
    unsigned highestFanCount = 0; // the highest number of fans that were installed at the same time
    SasFanStatus fanStatus = SasFanStatus::unknown;
    SasTempSensorStatus tempSensorStatus = SasTempSensorStatus::unknown;
    SasPowerStatus powerStatus = SasPowerStatus::unknown;
    SasFanStatus prevFanStatus = {};
    SasTempSensorStatus prevTempSensorStatus = {};
    SasPowerStatus prevPowerStatus = {};
    SasCondition boxCondition = SasCondition::other; // the worst condition of fans, temperatures and power
};

struct SasHbaRecord {
    static constexpr uint8_t slotUnknown = 255;

    uint32_t controllerIndex = 0;     // index of the adapter's control device, starting from 0
    uint8_t modelCode = 2;            // 3 to 13, or 2 if the model is unknown
    uint8_t slotNumber = slotUnknown; // 0: embedded adapter, not in a slot
    std::string name;                 // the serial number, or "Adapter 1" if another adapter already has this name
    std::string serialNumber;         // empty if not read yet
    std::string firmwareVersion;      // empty if not read yet
    SasCondition controllerStatus = SasCondition::other; // only the adapter, without the devices behind it
    SasCondition prevControllerStatus = {};
    SasCondition overallCondition = SasCondition::other; // includes all devices behind the adapter
    SasCondition tapeCondition = SasCondition::other;    // the worst condition among the tape drives
    // Descriptions of the values that couldn't be read in the last update, for example "logical drive 1". Contains only
    // new failures, so that the caller logs each failure once.
    std::set<std::string> newFailures;
    std::deque<SasLogDrvRecord> logDrvList;
    std::deque<SasBoxRecord> boxList;
    std::deque<SasPhyDrvRecord> phyDrvList;

    // Returns true if the status of the adapter, a volume or an enclosure can't be read, if the adapter can't list its
    // devices, or if a volume refers to a drive that has never been present.
    bool hasUnreadableParts() const;

    // All members below are only used by this library.
    PolledValue<SasCondition> status;
    PolledValue<std::vector<host::SasDevice>> devices;
    std::vector<uint32_t> raidSetIndexes;
    std::map<uint64_t, bool> tapeFailurePredictions; // by address: true if the tape drive predicts its failure
    bool isNew = true;                               // true until the first update has ended
    // For each serial number, the drive that has this number as its name.
    std::map<std::string, SasPhyDrvRecord const*> drivesBySerialNumber;
    // For each address, the drive that was last seen there.
    std::map<uint64_t, SasPhyDrvRecord*> drivesByAddress;
    // The drives that volumes use, by address. While a volume is not "ok", its entries are not replaced, because
    // somebody may have put another drive into the slot for a test.
    std::map<uint64_t, SasPhyDrvRecord*> membersByAddress;
};

struct SasListControl {
    PolledValue<unsigned> controllerCount; // includes adapters that can't be opened
    std::deque<SasHbaRecord> hbaList;
    std::map<std::string, SasHbaRecord const*> hbasBySerialNumber; // only used by this library
};

// Adds a record for each adapter that doesn't have one yet. An adapter that can't be opened is included in
// controllerCount, but gets its record only when a later call can open it.
void CreateSasLists(SasListControl& control);

// Updates the records of all adapters in the list and of the devices behind them.
void UpdateSasData(SasListControl& control);
