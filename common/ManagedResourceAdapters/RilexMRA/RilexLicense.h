#pragma once

#include "raid.h"

#include <string>

enum class JQVZLicenseTypeEnum : uint32_t {
    TypeUnKnown,
    FlexLicense,
    DemoLicense,
    DemoSeatsLicense,
    FreeFlexLicense,
    SiteLicense
};
// The values from 0x8000 to 0x8007 stand for the eight faults that the firmware can report, one for each bit of its
// status byte.
enum class JQVZLicenseOperationalStatusEnum : uint32_t { unknown = 0, firstFault = 0x8000 };

// The license for a feature of a RAID controller.
class RilexLicense {
public:
    explicit RilexLicense(host::RaidLicense const& record);

    std::string const& getName() const { return _record.name; }
    uint8_t getVersionString() const { return _record.version; } // a number in spite of the name
    std::string const& getIdentityInfoType() const { return _record.identityInfoType; }
    std::string const& getIdentityInfoValue() const { return _record.identityInfoValue; }
    JQVZLicenseTypeEnum getLicenseType() const { return JQVZLicenseTypeEnum(_record.licenseType); }
    // Returns `unknown` if the license has no fault, and the fault with the lowest bit if it has several.
    JQVZLicenseOperationalStatusEnum getOperationalStatus() const;

    // Returns midnight of the installation day in local time, in seconds since 1970. Returns 0 if the day is unknown.
    int32_t getInstallDate() const { return _installTime; }
    // Returns the number of days from getInstallDate() until the license was read from the controller.
    uint32_t getValidDaysSinceInstall() const { return _daysSinceInstall; }

private:
    host::RaidLicense _record;
    int32_t _installTime;
    uint32_t _daysSinceInstall;
};
