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

// An enclosure with bays for drives, which is connected to a RAID controller.
class RilexEnclosure {
public:
    explicit RilexEnclosure(host::RaidEnclosure const& record);

    // Returns the box number and the serial number. If the enclosure has no serial number, returns the box number and
    // the ports.
    RilexIdentity getIdentity() const;
    // Returns a copy in which the status of the fans, the power supplies and the temperature is unknown. Use this if
    // the enclosure's status can't be read.
    RilexEnclosure copyWithUnknownStatus() const;

    // Returns the number under which the controller lists the enclosure.
    unsigned getEnclosureBoxNumber() const { return _record.enclosureBoxNumber; }
    // Returns the number that the enclosure itself reports, which is usually the same as getEnclosureBoxNumber().
    unsigned getBoxNumber() const { return _record.boxNumber; }
    // The serial number, model, manufacturer and firmware version may be empty.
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
    // Returns the worst status of the fans, the power supplies and the temperature. Ignores an unknown status.
    EnclosureStatusTypeEnum getOverallStatus() const;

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
