#pragma once

#include "RilexPhysicalDisk.h"

enum class RilexLogicalDiskStatusEnum : int32_t {
    unknown = 0,
    other = 1,
    ok = 2,
    failed = 3,
    failedOnAllPaths = 4,
    badDriveConnection = 0x8000, // this value and all higher values mean that the volume is degraded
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

// The data of a volume: a logical drive that a RAID controller creates from physical drives.
class RilexLogicalDisk {
public:
    explicit RilexLogicalDisk(host::RaidVolume const& record);

    // Identifies the volume by its serial number. If it has no serial number, identifies it by
    // getLogicalVolumeNumber().
    RilexIdentity getIdentity() const;
    // Returns a copy with an unknown status. Use this if the volume's status can't be read.
    RilexLogicalDisk copyWithUnknownStatus() const;

    std::string const& getSerialNumber() const { return _record.serialNumber; }
    int getLogicalVolumeNumber() const { return _record.logicalVolumeNumber; } // starting from 0
    std::string const& getDriveLabel() const { return _record.driveLabel; }
    std::string const& getOSName() const { return _record.osName; }

    RilexLogicalDiskStatusEnum getStatus() const { return RilexLogicalDiskStatusEnum(_record.status); }
    RilexLogicalToleranceEnum getTolerance() const { return RilexLogicalToleranceEnum(_record.tolerance); }
    int getPercentComplete() const { return _record.percentComplete; }
    bool getDeleteable() const { return _record.deleteable; }

    uint32_t getBlockSize() const { return _record.blockSize; }
    uint64_t getTotalBlocks() const { return _record.totalBlocks; }
    uint64_t getStripeSize() const { return uint64_t{_record.stripeBlocks} * _record.blockSize; } // in bytes
    uint64_t getConsumedPhysicalBytes() const { return _record.consumedPhysicalBytes; }           // sum over all drives

    // A data volume may have a separate cache volume. In this case, getRelatedLUN() returns the number of the cache
    // volume.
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

    // getDataDrives() returns the ids of the data drives. getSpares() returns the id of each spare drive together with
    // the id of the drive that it replaces.
    std::vector<int32_t> const& getDataDrives() const { return _record.data; }
    std::vector<host::RaidSpare> const& getSpares() const { return _record.spares; }
    bool getAtLeastOneSpareAvailable() const { return _record.atLeastOneSpareAvailable; }
    // Returns the id of the drive that the spare drive currently replaces. Returns -1 if it replaces none.
    int getReplacedDiskID(int spareId) const;

    // Returns the drives in the list that belong to the volume: first the data drives, then the spare drives.
    std::vector<RilexPhysicalDisk> logicalToAllPhysicals(std::vector<RilexPhysicalDisk> const& drives) const;

    static std::string statusToStr(RilexLogicalDiskStatusEnum status);
    static std::string toleranceToStr(RilexLogicalToleranceEnum tolerance);

private:
    host::RaidVolume _record;
};
