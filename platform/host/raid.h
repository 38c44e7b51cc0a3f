// Access to the RAID controllers through their driver. Each driver has its own request formats. The functions in this
// file hide the formats and return plain records. Many fields of the records contain codes of the controller's
// firmware. The enumerations in the folder RilexMRA explain these codes. To find the enumeration for a field, look in
// that folder for the getter with the same or a similar name. The default values of the fields are those of a healthy
// device.
#pragma once

#include "pcidev.h"

#include <bitset>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace host {

struct RaidBoard {
    uint32_t boardId = 0; // identifies the model
    pcidev_t address = {};
};

struct RaidController {
    std::string serialNumber; // empty if the controller reports none
    std::string fwVersion;
    uint32_t status = 2;
    uint32_t operationalStatus = 1;
    uint32_t vtnSupportedType = 1;
    uint32_t rebuildPriority = 2;
    uint32_t expandPriority = 2;
    uint16_t numberOfSCSIBuses = 0;
    int32_t controllerTemperature = 0;

    uint32_t cacheBoardPresent = 1;
    std::string cacheSerialNumber;
    uint32_t cacheStatus = 1;
    uint32_t cacheState = 1;
    uint32_t readCacheStatus = 1;
    uint32_t cacheSizeInBytes = 0;
    // The sizes of a cache that is split into a part for reading and a part for writing, in bytes.
    uint32_t cacheSizeTotal = 0;
    uint32_t splitReadSize = 0;
    uint32_t splitWriteSize = 0;
    bool splitCacheSupported = false;
    uint16_t cacheReadPercent = 0;
    uint16_t cacheWritePercent = 0;
    uint32_t cacheParityReadErrors = 0;
    uint32_t cacheParityWriteErrors = 0;
    int32_t cacheModuleTemperature = 0;

    uint32_t cacheHasBattery = 1;
    uint32_t batteryStatus = 1;
    uint32_t cacheBackupPowerSource = 1;
    int32_t superCapTemperature = 0;
};

// A connection between the controller and a drive or an enclosure.
struct RaidPath {
    std::string port; // such as "1I"
    int16_t box = 0;  // the box number of the enclosure to which the path leads
    uint32_t status = 2;
};

struct RaidDrive {
    int32_t id = 0;
    std::string serialNumber;
    std::string model;
    std::string manufacturer;
    std::string firmWareRevision;
    int16_t enclosureBoxNumber = 0; // identifies the drive's enclosure (see RaidEnclosure::enclosureBoxNumber)
    int16_t box = 0;                // the box number to show to users; can differ from enclosureBoxNumber
    int16_t bay = 0;
    std::vector<RaidPath> paths;

    uint32_t status = 1;
    uint32_t lastFailureReason = 0;
    bool configured = false; // true if the drive contains data of a volume
    bool spare = false;
    bool isActiveSpare = false; // true if the drive has replaced a failed drive
    bool isHotSwappable = true;

    uint32_t blockSize = 512;
    uint64_t totalBlocks = 0;
    uint64_t remainingBlocks = 0; // blocks that are neither used nor reserved

    uint32_t interface = 3;
    uint32_t placement = 1;
    uint32_t driveRotationalSpeed = 0;
    uint32_t negotiatedWidth = 0; // in bits, only for parallel SCSI drives
    uint64_t negotiatedSpeed = 0; // in bits per second

    // The wear of a solid-state drive. If supportsGasGauge is false, the other fields about the wear are invalid.
    bool supportsGasGauge = false;
    uint32_t wearValue = 0; // used part of the drive's endurance, in hundredths of a per cent
    uint32_t totalPowerOnHours = 0;
    bool wornOut = false;

    uint32_t tallowCarrierAuthStatus = 2;
    uint8_t tallowCarrierAppFWRev = 0;
    uint8_t tallowCarrierBootLoaderFWRev = 0;

    // Counters of the drive by their names, such as "SectorsRead". Empty if the firmware has no counters for this
    // drive.
    std::map<std::string, uint64_t> statistics;
};

struct RaidSpare {
    int32_t drive = 0;          // the id of the spare drive
    int32_t replacedDrive = -1; // the id of the failed drive; -1: the spare drive is not in use

    friend bool operator==(RaidSpare const&, RaidSpare const&) = default;
};

struct RaidVolume {
    std::string serialNumber;
    int16_t logicalVolumeNumber = 0;
    std::string driveLabel;
    std::string osName;
    uint32_t status = 2;
    uint32_t tolerance = 0;
    std::vector<int32_t> data; // the ids of the drives that contain the data
    std::vector<RaidSpare> spares;
    bool atLeastOneSpareAvailable = false;
    int32_t percentComplete = 0;
    bool deleteable = true;

    uint32_t blockSize = 512;
    uint64_t totalBlocks = 0;
    uint32_t stripeBlocks = 0;
    uint64_t consumedPhysicalBytes = 0;

    uint32_t logicalVolumeType = 2;
    uint16_t relatedLUN = 0;
    uint32_t cacheVolumeCacheState = 0;
    uint32_t acceleratorStatus = 0;
};

struct RaidEnclosure {
    uint16_t enclosureBoxNumber = 0; // the number by which the controller lists the enclosure
    uint16_t boxNumber = 0;          // the number that the enclosure itself reports
    std::string serialNumber;
    std::string model;
    std::string manufacturer;
    std::string fwVersion;
    std::vector<RaidPath> paths;
    uint32_t fanStatus = 0x8001;
    uint32_t powerSupplyStatus = 0x8006;
    uint32_t tempSensorStatus = 0x8009;
    uint32_t driveBays = 0;
    uint32_t backplaneSpeed = 5;
    uint32_t duplexLocation = 0;
};

struct RaidLicense {
    std::string name;
    std::string identityInfoType;
    std::string identityInfoValue;
    uint8_t version = 0;
    uint8_t status = 0; // a bit for each fault of the licence; 0: no fault
    uint32_t licenseType = 0;
    int32_t installYear = 0;
    int32_t installMonth = 0;
    int32_t installDay = 0;
};

// All functions below return 0 or an error number.

// Finds all controllers, in the order in which the driver lists them.
int findRaidControllers(std::vector<RaidBoard>& boards);
int readRaidController(pcidev_t const& address, RaidController& controller);
int readRaidDrives(pcidev_t const& address, std::vector<RaidDrive>& drives);
int readRaidVolumes(pcidev_t const& address, std::vector<RaidVolume>& volumes);
int readRaidEnclosures(pcidev_t const& address, std::vector<RaidEnclosure>& enclosures);
int readRaidLicenses(pcidev_t const& address, std::vector<RaidLicense>& licenses);

using RaidDriveSet = std::bitset<256>; // one bit for each drive id

// Stops all lights that are blinking on the drives of a controller.
int stopRaidBlinking(pcidev_t const& address);

// Makes the lights of certain drives blink for the given time, so that an administrator can find these drives.
int startRaidBlinking(pcidev_t const& address, RaidDriveSet const& drives, uint32_t tenthsOfSeconds);

} // namespace host
