#include "ZMV_VZLicense.h"

#include <algorithm>

namespace ZMV {

namespace {

using Meaning = StatusMeaning<uint16_t>;

constexpr uint16_t ok = 5, degraded = 10, critical = 25; // states of health

constexpr Meaning unknownMeaning = {0, 0, operationalStatus::unknown, "License Key Status:Unknown"};
constexpr Meaning meanings[] = {
    {0x8000, ok, operationalStatus::ok, "License Key Status:OK", 0x8000, "Duplicate Feature Name"},
    {0x8002, degraded, operationalStatus::dormant, "License Key Status:Dormant", 0x8002, "Key Expired"},
    {0x8003, critical, operationalStatus::error, "License Key Status:Error", 0x8003, "Hardware Mismatch"},
    {0x8004, critical, operationalStatus::error, "License Key Status:Error", 0x8004, "Invalid Key"},
    {0x8005, critical, operationalStatus::error, "License Key Status:Error", 0x8005, "Unsupported Key"},
    {0x8006, critical, operationalStatus::error, "License Key Status:Error", 0x8006, "Serial Number Mismatch"},
};

Meaning const& meaningOf(JQVZLicenseOperationalStatusEnum status)
{
    auto const* const meaning = std::ranges::find(meanings, static_cast<uint16_t>(status), &Meaning::code);
    return meaning == std::end(meanings) ? unknownMeaning : *meaning;
}

} // namespace

void ZMV_VZLicense::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("Description", "The license details of Rilex Controller");
    addEach(instance, {"Name", "Caption"}, _license.getName());
    auto const version = static_cast<char>(_license.getVersionString());
    addVersion(instance, version ? std::string(1, version) : "");
    addState(instance, meaningOf(_license.getOperationalStatus()));
    instance.addProperty("ValidDaysSinceInstall", _license.getValidDaysSinceInstall());
    instance.addProperty("InstallDate",
                         CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), time_t{_license.getInstallDate()}));
    instance.addProperty("IdentityInfoType", _license.getIdentityInfoType());
    instance.addProperty("IdentityInfoValue", _license.getIdentityInfoValue());
    instance.addProperty("LicenseType", static_cast<uint16_t>(_license.getLicenseType()));
}

} // namespace ZMV
