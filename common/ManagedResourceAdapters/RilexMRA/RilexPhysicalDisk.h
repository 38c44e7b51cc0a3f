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
enum class RilexPhysicalDiskLastFailureReasonEnum : uint32_t { unknown = 0xFF }; // others only have numbers

// A drive as its controller knows it.
class RilexPhysicalDisk {
public:
    RilexPhysicalDisk(host::RaidDrive const& record, bool controllerAuthenticatesCarriers);

    // Its serial number but for the blanks, or its box and bay when it has none.
    RilexIdentity identity() const;
    // For one that another drive can't be told from by that: as if it had no serial number, then by its port, too.
    // False when there is no other way.
    bool identifyOtherwise();
    // As it was before, if one of these is the same drive in the same place; else false.
    bool identifyAsIn(std::vector<RilexPhysicalDisk> const& before);
    // Whether that was the same drive in the same place, whatever it was identified by.
    bool hasStayedSince(RilexPhysicalDisk const& before) const;
    bool isInBayOf(RilexPhysicalDisk const& other) const;
    // The same drive while it can't be asked for its state.
    RilexPhysicalDisk silent() const;

    int getId() const { return _record.id; } // 0 to 255, which a successor may take over
    std::string const& getSerialNumber() const { return _record.serialNumber; } // with its blanks; may be empty
    std::string const& getModel() const { return _record.model; }
    std::string const& getManufacturer() const { return _record.manufacturer; }
    std::string const& getFirmWareRevision() const { return _record.firmWareRevision; }

    int getEnclosureBoxNumber() const { return _record.enclosureBoxNumber; }
    int getBox() const { return _record.box; }
    int getBay() const { return _record.bay; }
    std::vector<RilexPhysicalPath> getPaths() const { return {_record.paths.begin(), _record.paths.end()}; }
    std::string getPort() const; // of the first path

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
    uint64_t getRemainingBlocks() const { return _record.remainingBlocks; } // neither used nor reserved

    RilexPhysicalDiskInterfaceEnum getInterface() const { return RilexPhysicalDiskInterfaceEnum(_record.interface); }
    RilexPhysicalDiskPlacementEnum getPlacement() const { return RilexPhysicalDiskPlacementEnum(_record.placement); }
    uint32_t getDriveRotationalSpeed() const { return _record.driveRotationalSpeed; }
    RilexPhysicalDiskNegotiatedDataWidthEnum getNegotiatedWidth() const;
    uint64_t getNegotiatedSpeed() const { return _record.negotiatedSpeed; } // bits a second

    // The rest of a solid-state drive's life. Without a gauge nothing is known of it, and all is well.
    bool getSupportsGasGauge() const { return _record.supportsGasGauge; }
    uint64_t getTotalPowerOnHours() const { return _record.supportsGasGauge ? _record.totalPowerOnHours : 0; }
    int getPercentEnduranceUsed() const { return _record.wearValue; } // in hundredths
    int getLifeRemaining() const;                                     // days; -1 while the drive has no wear
    RilexPhysicalDiskSSDWearStatusEnum getSSDWearStatus() const;

    // The carrier that the drive sits in. The revisions are -1 unless it has been authenticated.
    RilexPhysicalDiskAuthStatusEnum getTallowCarrierAuthStatus() const;
    std::string getTallowCarrierOtherAuthStatus() const { return "Internal Command Failure"; }
    int getTallowCarrierAppFWRev() const;
    int getTallowCarrierBootLoaderFWRev() const;

    bool hasMNPData() const { return !_record.statistics.empty(); }
    RilexDiskStats getDiskStatistics() const { return RilexDiskStats(_record.statistics); }

    static std::string diskStatusToStr(RilexPhysicalDiskStatusEnum status);
    static std::string diskConfigToStr(RilexPhysicalDiskConfigEnum configuration);
    static std::string SSDWearStatusToStr(RilexPhysicalDiskSSDWearStatusEnum status);
    static std::string diskLastFailureReasonToStr(RilexPhysicalDiskLastFailureReasonEnum reason);

private:
    host::RaidDrive _record;
    std::string _toldSerialNumber; // that of the record is missing when another drive has it
    bool _controllerAuthenticatesCarriers;
    bool _isIdentifiedByPort = false;
};
