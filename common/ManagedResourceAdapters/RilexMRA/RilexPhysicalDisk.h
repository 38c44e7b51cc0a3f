#pragma once

#include "RilexDiskStats.h"
#include "RilexIdentity.h"
#include "RilexPhysicalPath.h"

enum class RilexPhysicalDiskStatusEnum : int32_t {
    unknown = 0,
    ok = 1,
    predictiveFailure = 2,
    failed = 3,
    failedOnAllPaths = 4,
    eraseQueued = 0x8000,
    eraseInProgress = 0x8001,
    eraseCompleted = 0x8002,
    onePathFailed = 0x8003,
    otherCondition = 0x8004,
    rebuilding = 0x8005,
    wornOut = 0x8006,
    notAuthenticated = 0x8007
};
enum class RilexPhysicalDiskConfigEnum : uint32_t { unknown, unconfigured, data, spare, nonRAID };
enum class RilexPhysicalDiskInterfaceEnum : uint32_t { unknown, parallel, SATA, SAS, logicalSATA, logicalSAS };
enum class RilexPhysicalDiskPlacementEnum : uint32_t { unknown, internal, external };
enum class RilexPhysicalDiskNegotiatedDataWidthEnum : uint32_t { unknown = 0, one = 1, eight = 8, sixteen = 16 };
enum class RilexPhysicalDiskSSDWearStatusEnum : uint32_t {
    ok = 1,
    fiftySixDaysLeft = 2,
    fivePercentLeft = 3,
    twoPercentLeft = 4,
    wornOut = 5
};
enum class RilexPhysicalDiskAuthStatusEnum : uint32_t { notSupported, other, passed, failed };
// The firmware's code for the reason of the last failure. Only the code 0xFF has a name.
enum class RilexPhysicalDiskLastFailureReasonEnum : uint32_t { unknown = 0xFF };

// The data of a drive that is connected to a RAID controller.
class RilexPhysicalDisk {
public:
    RilexPhysicalDisk(host::RaidDrive const& record, bool canAuthenticateCarriers);

    // Returns the serial number without blanks, or the numbers of the box and the bay if the drive has no serial
    // number. useNextIdentity() and copyPreviousIdentity() can change the identity.
    RilexIdentity getIdentity() const;
    // Changes the identity of the drive. Call this if another drive has the same identity. A drive is first identified
    // by its serial number, then by the numbers of its box and its bay, and finally by these numbers and its port.
    // Returns false if the drive is already identified by its port.
    bool useNextIdentity();
    // Copies the identity from the previous record of this drive. Returns false and changes nothing if the drive wasn't
    // in the same place before.
    bool copyPreviousIdentity(std::vector<RilexPhysicalDisk> const& previousDrives);
    // Returns true if both records have the same place and the same reported serial number. Their identities may
    // differ.
    bool isSameDriveInSamePlace(RilexPhysicalDisk const& previous) const;
    bool isInSameBayAs(RilexPhysicalDisk const& other) const;
    // Returns a copy with an unknown status. Use this if the drive's status can't be read.
    RilexPhysicalDisk copyWithUnknownStatus() const;

    int getId() const { return _record.id; } // 0 to 255; a new drive may get the id of a removed drive
    // Returns the serial number, which may contain blanks. Returns an empty string if the drive has no serial number,
    // or if the serial number can't identify the drive because another drive has reported the same one.
    std::string const& getSerialNumber() const { return _record.serialNumber; }
    std::string const& getModel() const { return _record.model; }
    std::string const& getManufacturer() const { return _record.manufacturer; }
    std::string const& getFirmWareRevision() const { return _record.firmWareRevision; }

    // Returns the number under which the controller lists the drive's enclosure.
    int getEnclosureBoxNumber() const { return _record.enclosureBoxNumber; }
    // Returns the number that the enclosure itself reports, which is usually the same as getEnclosureBoxNumber().
    int getBox() const { return _record.box; }
    int getBay() const { return _record.bay; }
    std::vector<RilexPhysicalPath> getPaths() const { return {_record.paths.begin(), _record.paths.end()}; }
    std::string getPort() const; // returns the port of the first path, or an empty string if the drive has no path

    RilexPhysicalDiskStatusEnum getStatus() const { return RilexPhysicalDiskStatusEnum(_record.status); }
    RilexPhysicalDiskLastFailureReasonEnum getLastFailureReason() const
    {
        return RilexPhysicalDiskLastFailureReasonEnum(_record.lastFailureReason);
    }
    RilexPhysicalDiskConfigEnum getConfiguration() const;
    bool getIsActiveSpare() const { return _record.isActiveSpare; }
    bool getIsHotSwappable() const { return _record.isHotSwappable; }

    uint32_t getBlockSize() const { return _record.blockSize; }
    uint64_t getTotalBlocks() const { return _record.totalBlocks; }
    uint64_t getRemainingBlocks() const { return _record.remainingBlocks; } // blocks that are neither used nor reserved

    RilexPhysicalDiskInterfaceEnum getInterface() const { return RilexPhysicalDiskInterfaceEnum(_record.interface); }
    RilexPhysicalDiskPlacementEnum getPlacement() const { return RilexPhysicalDiskPlacementEnum(_record.placement); }
    uint32_t getDriveRotationalSpeed() const { return _record.driveRotationalSpeed; }
    RilexPhysicalDiskNegotiatedDataWidthEnum getNegotiatedWidth() const;
    uint64_t getNegotiatedSpeed() const { return _record.negotiatedSpeed; } // in bits per second

    // The wear of a solid-state drive. getSupportsGasGauge() returns true if the drive reports its wear. Otherwise,
    // getSSDWearStatus() returns `ok`, and getPercentEnduranceUsed() and getLifeRemaining() return no valid values.
    bool getSupportsGasGauge() const { return _record.supportsGasGauge; }
    uint64_t getTotalPowerOnHours() const { return _record.supportsGasGauge ? _record.totalPowerOnHours : 0; }
    int getPercentEnduranceUsed() const { return _record.wearValue; } // in hundredths of a per cent
    int getLifeRemaining() const;                                     // in days; -1 if there is no wear yet
    RilexPhysicalDiskSSDWearStatusEnum getSSDWearStatus() const;

    // The authentication status and the firmware revisions of the carrier in which the drive is mounted. The revisions
    // are -1 unless the controller has authenticated the carrier.
    RilexPhysicalDiskAuthStatusEnum getTallowCarrierAuthStatus() const;
    std::string getTallowCarrierOtherAuthStatus() const { return "Internal Command Failure"; }
    int getTallowCarrierAppFWRev() const;
    int getTallowCarrierBootLoaderFWRev() const;

    // Returns true if the controller keeps any counters for the drive, such as the number of read errors.
    bool hasMNPData() const { return !_record.statistics.empty(); }
    RilexDiskStats getDiskStatistics() const { return RilexDiskStats(_record.statistics); }

    static std::string diskStatusToStr(RilexPhysicalDiskStatusEnum status);
    static std::string diskConfigToStr(RilexPhysicalDiskConfigEnum configuration);
    static std::string SSDWearStatusToStr(RilexPhysicalDiskSSDWearStatusEnum status);
    static std::string diskLastFailureReasonToStr(RilexPhysicalDiskLastFailureReasonEnum reason);

private:
    host::RaidDrive _record;
    std::string _reportedSerialNumber; // unlike _record.serialNumber, this isn't cleared by useNextIdentity()
    bool _canAuthenticateCarriers;
    bool _isIdentifiedByPort = false;
};
