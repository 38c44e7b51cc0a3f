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
enum class JQVZLicenseOperationalStatusEnum : uint32_t { unknown = 0, firstFault = 0x8000 }; // and the next seven

// A feature that has been unlocked on a controller.
class RilexLicense {
public:
    explicit RilexLicense(host::RaidLicense const& record);

    std::string const& getName() const { return _record.name; }
    uint8_t getVersionString() const { return _record.version; } // a byte, in spite of its name
    std::string const& getIdentityInfoType() const { return _record.identityInfoType; }
    std::string const& getIdentityInfoValue() const { return _record.identityInfoValue; }
    JQVZLicenseTypeEnum getLicenseType() const { return JQVZLicenseTypeEnum(_record.licenseType); }
    JQVZLicenseOperationalStatusEnum getOperationalStatus() const;

    int32_t getInstallDate() const { return _installed; }       // midnight here, in seconds since 1970
    uint32_t getValidDaysSinceInstall() const { return _days; } // when it was read

private:
    host::RaidLicense _record;
    int32_t _installed;
    uint32_t _days;
};
