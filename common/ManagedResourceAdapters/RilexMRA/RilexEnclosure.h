#pragma once

#include "RilexIdentity.h"
#include "RilexPhysicalPath.h"

enum class EnclosureStatusTypeEnum : uint32_t { ok = 2, degraded = 3, error = 6 };
enum class EnclosureFanStatusTypeEnum : uint32_t { notDetected = 0x8000, ok, degraded, failed };
enum class EnclosurePowerSupplyStatusTypeEnum : uint32_t {
    notDetected = 0x8004,
    nonRedundant,
    redundant,
    redundantDegraded
};
enum class EnclosureTempSensorStatusTypeEnum : uint32_t { notDetected = 0x8008, ok, warning, critical };
enum class CageBackPlaneSpeedTypeEnum : uint32_t { other, ultra2, ultra3, ultra320, SAS1, SAS2 };
enum class CageDuplexLocationTypeEnum : uint32_t { none, duplexTop, duplexBottom };

// A box with bays for drives.
class RilexEnclosure {
public:
    explicit RilexEnclosure(host::RaidEnclosure const& record);

    // Its box number with its serial number, or with its ports when it has none.
    RilexIdentity identity() const;
    // The same enclosure while it can't be asked for its state.
    RilexEnclosure silent() const;

    unsigned getEnclosureBoxNumber() const { return _record.enclosureBoxNumber; } // within its controller
    unsigned getBoxNumber() const { return _record.boxNumber; }
    // Each may be empty.
    std::string const& getSerialNumber() const { return _record.serialNumber; }
    std::string const& getModel() const { return _record.model; }
    std::string const& getManufacturer() const { return _record.manufacturer; }
    std::string const& getFWVersion() const { return _record.fwVersion; }
    std::vector<RilexPhysicalPath> getPaths() const { return {_record.paths.begin(), _record.paths.end()}; }

    EnclosureFanStatusTypeEnum getFanStatus() const { return EnclosureFanStatusTypeEnum(_record.fanStatus); }
    EnclosurePowerSupplyStatusTypeEnum getPowerSupplyStatus() const
    {
        return EnclosurePowerSupplyStatusTypeEnum(_record.powerSupplyStatus);
    }
    EnclosureTempSensorStatusTypeEnum getTempSensorStatus() const
    {
        return EnclosureTempSensorStatusTypeEnum(_record.tempSensorStatus);
    }
    EnclosureStatusTypeEnum getOverallStatus() const; // from the three

    unsigned getDriveBays() const { return _record.driveBays; }
    CageBackPlaneSpeedTypeEnum getBackplaneSpeed() const { return CageBackPlaneSpeedTypeEnum(_record.backplaneSpeed); }
    CageDuplexLocationTypeEnum getDuplexLocation() const { return CageDuplexLocationTypeEnum(_record.duplexLocation); }

    static std::string OverallStatusToStr(EnclosureStatusTypeEnum status);
    static std::string FanStatusToStr(EnclosureFanStatusTypeEnum status);
    static std::string PowerSupplyStatusToStr(EnclosurePowerSupplyStatusTypeEnum status);
    static std::string TempSensorStatusToStr(EnclosureTempSensorStatusTypeEnum status);

private:
    host::RaidEnclosure _record;
};
