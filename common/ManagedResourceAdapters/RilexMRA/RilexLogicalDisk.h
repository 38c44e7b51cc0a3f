#pragma once

#include "RilexPhysicalDisk.h"

enum class RilexLogicalDiskStatusEnum : int32_t {
    unknown = 0,
    other = 1,
    ok = 2,
    failed = 3,
    failedOnAllPaths = 4,
    badDriveConnection = 0x8000, // from here on conditions of a volume that still works
    interimRecovery = 0x8004,
    readyForRecovery = 0x8008,
    recovering = 0x8009,
    pathInError = 0x800D,
    ejected = 0x800F
};
enum class RilexLogicalToleranceEnum : uint32_t {
    unknown,
    raid0,
    raid1,
    raid10,
    raid4,
    raid5,
    raid51,
    raid6,
    raid50,
    raid60,
    raid1Triple,
    raid10Triple,
    raidRAM,
    noRAID
};
enum class RilexLogicalDiskVolumeTypeEnum : uint32_t { unknown, other, data, cache };
enum class RilexLogicalDiskVolCacheStateEnum : uint32_t {};
enum class RilexAcceleratorStatusEnum : uint32_t {};

// A volume that the controller makes of its drives.
class RilexLogicalDisk {
public:
    explicit RilexLogicalDisk(host::RaidVolume const& record);

    // Its serial number, or its own number when it has none.
    RilexIdentity identity() const;
    // The same volume while it can't be asked for its state.
    RilexLogicalDisk silent() const;

    std::string const& getSerialNumber() const { return _record.serialNumber; }
    int getLogicalVolumeNumber() const { return _record.logicalVolumeNumber; } // from 0
    std::string const& getDriveLabel() const { return _record.driveLabel; }
    std::string const& getOSName() const { return _record.osName; }

    RilexLogicalDiskStatusEnum getStatus() const { return RilexLogicalDiskStatusEnum(_record.status); }
    RilexLogicalToleranceEnum getTolerance() const { return RilexLogicalToleranceEnum(_record.tolerance); }
    int getPercentComplete() const { return _record.percentComplete; }
    bool getDeleteable() const { return _record.deleteable; }

    uint32_t getBlockSize() const { return _record.blockSize; }
    uint64_t getTotalBlocks() const { return _record.totalBlocks; }
    uint64_t getStripeSize() const { return uint64_t{_record.stripeBlocks} * _record.blockSize; } // bytes
    uint64_t getConsumedPhysicalBytes() const { return _record.consumedPhysicalBytes; }           // on all its drives

    // A data volume may be served by a cache volume, whose number is its related LUN.
    RilexLogicalDiskVolumeTypeEnum getLogicalVolumeType() const
    {
        return RilexLogicalDiskVolumeTypeEnum(_record.logicalVolumeType);
    }
    uint16_t getRelatedLUN() const { return _record.relatedLUN; }
    RilexLogicalDiskVolCacheStateEnum getCacheVolumeCacheState() const
    {
        return RilexLogicalDiskVolCacheStateEnum(_record.cacheVolumeCacheState);
    }
    RilexAcceleratorStatusEnum getAcceleratorStatus() const
    {
        return RilexAcceleratorStatusEnum(_record.acceleratorStatus);
    }

    // The volume's drives by id.
    std::vector<int32_t> const& dataDrives() const { return _record.data; }
    std::vector<host::RaidSpare> const& spares() const { return _record.spares; }
    bool getAtLeastOneSpareAvailable() const { return _record.atLeastOneSpareAvailable; }
    int getReplacedDiskID(int spareId) const; // the drive that a spare works for, or -1

    // Those of the drives that are the volume's: first for data, then the spares, each in the volume's order.
    std::vector<RilexPhysicalDisk> logicalToAllPhysicals(std::vector<RilexPhysicalDisk> const& drives) const;

    static std::string statusToStr(RilexLogicalDiskStatusEnum status);
    static std::string toleranceToStr(RilexLogicalToleranceEnum tolerance);

private:
    host::RaidVolume _record;
};
