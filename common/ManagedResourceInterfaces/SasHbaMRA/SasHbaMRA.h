// The SAS host bus adapters of the server with all that hangs behind them.
//
//     SasListControl control;
//     CreateSasLists(control);
//     UpdateSasData(control); // and again whenever the present state is wanted
//     for (auto const& hba : control.hbaList)
//
// A record stays where it is as long as the control. What the last pass found no longer is not "listed"; it keeps its
// record and has it again, number included, when it comes back. The members that begin with "prev" are the caller's,
// for the statuses that it has seen; 0: none yet.
//
// A request that merely fails takes nothing off the lists and changes nothing. When it fails in two passes in a row,
// the status that it asks for is "other"; a drive that doesn't say what it is is "silent", one that doesn't tell its
// capacity "failed". The readings are the library's own.
#pragma once

#include "Reading.h"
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

// A RAID set or plain volume that an adapter makes of its drives.
struct SasLogDrvRecord {
    uint32_t logDrvNumber = 0; // within the adapter, from 1
    bool listed = false;       // not before it has told what it is
    Reading<SasLogDrvStatus> status;
    SasLogDrvStatus logDrvStatus = SasLogDrvStatus::other;
    SasLogDrvStatus prevLogDrvStatus = {};
    SasRaidLevel raidLevel = {}; // {}: it has never told what it is
    uint32_t capacityMiB = 0;
    std::vector<uint32_t> memberDrives; // their numbers
    std::vector<uint32_t> spareDrives;
    uint32_t rebuildingDrive = 0; // 0: none
    std::string osDeviceName;     // "/dev/sg3"; empty when the host doesn't see it

    SasCondition condition() const;
};

// "Gone": what the drive was when it went.
enum class SasDriveStatus : uint8_t {
    other = 1, // it hasn't told yet, or the adapter is silent
    ok,
    failurePredicted,
    silent, // it doesn't say what it is
    failed, // its adapter has given it up, or it has no capacity to tell
    okGone,
    failurePredictedGone,
    silentGone,
    failedGone,
    wornOut,
    wornOutGone,
    notAuthentic, // its carrier is not
    notAuthenticGone
};
enum class SasInterface : uint8_t { other = 1, sas, sata };
enum class SasPlacement : uint8_t { unknown = 1, internal, external };
// Clients know these by their numbers.
enum class SasDriveUsage : uint8_t { member = 2, spare, unassigned };
enum class SasWearStatus : uint8_t { unknown = 1, ok, shortLife, nearEnd, atEnd, wornOut };
enum class SasCarrierStatus : uint8_t { notRead, silent, none, notAuthentic, authentic };

struct SasPhyDrvRecord {
    static constexpr uint32_t notAvailable = 0xFFFFFFFF;

    uint32_t phyDrvNumber = 0;        // within the adapter, from 1
    bool listed = true;               // for one pass more when it has gone, and while a RAID set knows it
    Reading<SasDriveStatus> identity; // "ok" when it says what it is, else "silent"
    Reading<SasDriveStatus> capacity; // "ok" when it has any, else "failed"
    // Until then it may leave its capacity open: two minutes when it has been plugged in at work. None: it isn't there.
    std::optional<std::chrono::seconds> spinsUpUntil;
    SasDriveStatus driveStatus = SasDriveStatus::other;
    SasDriveStatus prevDriveStatus = {};
    SasDriveUsage driveUsage = SasDriveUsage::unassigned;
    bool rebuilding = false;
    uint64_t sasAddress = 0;
    std::string serialNumber;
    std::string name; // its own: the serial number, or the address while another one goes by that number
    std::string vendorId;
    std::string productId; // with the blanks that fill its field, "DK0072          "; empty without a vendor
    std::string firmwareRevision;
    std::string locationText; // "Port 1I Box 1 Bay 4", "Port 1I Bay 4", "Port 1I Device 4", "Unknown (4)"
    std::string port;         // "1I", or the number of one without a name; empty: it has never been there
    uint32_t boxNumber = 0;   // of the box that holds it; 0: none
    std::optional<uint32_t> bay;
    std::string osDeviceName;
    SasInterface interface = SasInterface::other;
    SasPlacement placement = SasPlacement::unknown;
    bool reportedFailed = false; // by the adapter
    bool failurePredicted = false;
    uint32_t blockSize = 0; // this and the next two are 0 until the drive tells them
    uint64_t blockCount = 0;
    uint32_t capacityMiB = 0;
    uint32_t rotationalSpeed = 0; // 7200, 10000 or 15000; 0: another, or not told
    bool solidState = false;
    SasWearStatus wearStatus = SasWearStatus::unknown;
    uint32_t powerOnHours = notAvailable;
    uint32_t enduranceUsed = notAvailable; // hundredths of a per cent
    uint32_t lifeRemaining = notAvailable; // hours
    SasCarrierStatus carrierAuthStatus = SasCarrierStatus::notRead;
    uint8_t carrierAppFwRevision = 0; // this and the next one of an authentic carrier
    uint8_t carrierBootFwRevision = 0;

    std::string addressText() const; // "500000000000000A"
};

enum class SasFanStatus : uint8_t { unknown = 1, ok, failed, none, degraded };
enum class SasTempSensorStatus : uint8_t { unknown = 1, ok, warning, critical, none };
enum class SasPowerStatus : uint8_t { unknown = 1, redundant, degraded, failed, notRedundant };

// An enclosure with drives.
struct SasBoxRecord {
    uint32_t boxNumber = 0; // within the adapter, from 1
    bool listed = true;
    Reading<SasCondition> condition;
    uint64_t sasAddress = 0;
    std::string vendorId;
    std::string productId;
    std::string productRevision;
    std::string serialNumber;
    std::string locationText; // "Port 1E Box 1", "Index 2 Box 1"
    std::string port;
    uint32_t driveBayCount = 1;
    SasFanStatus fanStatus = SasFanStatus::unknown;
    SasTempSensorStatus tempSensorStatus = SasTempSensorStatus::unknown;
    SasPowerStatus powerStatus = SasPowerStatus::unknown;
    SasFanStatus prevFanStatus = {};
    SasTempSensorStatus prevTempSensorStatus = {};
    SasPowerStatus prevPowerStatus = {};
    SasCondition boxCondition = SasCondition::other; // the worst of the three
};

struct SasHbaRecord {
    static constexpr uint8_t slotUnknown = 255;

    uint32_t controllerIndex = 0;     // in the order of the control devices, from 0
    uint8_t modelCode = 2;            // 3 to 13; 2: another one
    uint8_t slotNumber = slotUnknown; // 0 embedded
    std::string name;                 // its own, as a drive's: the serial number, or "Adapter 1"
    std::string serialNumber;         // this and the next one empty until they could be read
    std::string firmwareVersion;
    SasCondition controllerStatus = SasCondition::other; // of the adapter itself
    SasCondition prevControllerStatus = {};
    SasCondition overallCondition = SasCondition::other; // with all that hangs behind it
    SasCondition tapeCondition = SasCondition::other;    // the worst of its tape drives
    std::set<std::string> newFailures;                   // what the last pass could no longer read, for the log
    std::deque<SasLogDrvRecord> logDrvList;
    std::deque<SasBoxRecord> boxList;
    std::deque<SasPhyDrvRecord> phyDrvList;

    // Whether something that tells how it is has never been read, or no longer can be.
    bool isSilent() const;

    // The library's own.
    Reading<SasCondition> status;
    Reading<std::vector<host::SasDevice>> devices;
    std::vector<uint32_t> raidSets;                               // their indexes
    std::map<uint64_t, bool> failingTapes;                        // by address, whether they predict their failure
    bool isNew = true;                                            // not read yet
    std::map<std::string, SasPhyDrvRecord const*> drivesByNumber; // who goes by a serial number
    std::map<uint64_t, SasPhyDrvRecord*> drivesByAddress;         // who is there, or was last
    std::map<uint64_t, SasPhyDrvRecord*> membersByAddress;        // who was there when a volume was last whole
};

struct SasListControl {
    Reading<unsigned> controllers; // that the server has, with those that can't be opened
    std::deque<SasHbaRecord> hbaList;
    std::map<std::string, SasHbaRecord const*> hbasByNumber; // the library's own
};

// Lists the adapters. One that can't be opened has its number, but no record until a later call can.
void CreateSasLists(SasListControl& control);

// Reads the adapters that are listed.
void UpdateSasData(SasListControl& control);
