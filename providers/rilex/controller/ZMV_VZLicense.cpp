/*
 * Turns a license record into the properties of its instance. The numeric status is looked up in a
 * table of meanings, and the entry that is found supplies both the health state and the
 * operational status, so the two come from one place. The version is converted to text by its own
 * rule, and the remaining values are passed on with at most a change of type or a wrapping array.
 */
#include "ZMV_VZLicense.h"

#include <algorithm>

namespace ZMV {

namespace {

using Meaning = StatusMeaning<uint16_t>;

// Used for every code that is missing from the table below. It names no detail text, so the second
// status element stays NULL.
constexpr Meaning unknownMeaning = {0, health::unknown, operationalStatus::unknown, "License Key Status:Unknown"};
constexpr Meaning meanings[] = {
    {0x8000, health::ok, operationalStatus::ok, "License Key Status:OK", "Duplicate Feature Name"},
    {0x8002, health::degraded, operationalStatus::dormant, "License Key Status:Dormant", "Key Expired"},
    {0x8003, health::critical, operationalStatus::error, "License Key Status:Error", "Hardware Mismatch"},
    {0x8004, health::critical, operationalStatus::error, "License Key Status:Error", "Invalid Key"},
    {0x8005, health::critical, operationalStatus::error, "License Key Status:Error", "Unsupported Key"},
    {0x8006, health::critical, operationalStatus::error, "License Key Status:Error", "Serial Number Mismatch"},
};

// Returns a reference to a static constant. For example, 0x8002 finds the dormant entry, while
// 0x8001 is not in the table and gives unknownMeaning.
Meaning const& getStatusMeaning(JQVZLicenseOperationalStatusEnum status)
{
    auto const* const meaning = std::ranges::find(meanings, static_cast<uint16_t>(status), &Meaning::code);
    return meaning == std::end(meanings) ? unknownMeaning : *meaning;
}

// The firmware reports the version either as a number or as a printable character, such as '3'. Returns this number or
// character as a string, or an empty string if the version is 0.
std::string formatVersion(uint8_t version)
{
    if (version == 0)
        return "";
    // The printable range is 32 to 126: 51 gives "3", the character with this code, while 7 gives
    // "7" and 200 gives "200".
    bool const isPrintable = version >= ' ' && version <= '~';
    return isPrintable ? std::string(1, static_cast<char>(version)) : std::to_string(version);
}

// Adds the properties "OperationalStatus" and "StatusDescriptions". Both are arrays of two elements. The second element
// is NULL if there is no detail text.
void addStatuses(CmpiCpp::CmpiInstance& instance, Meaning const& meaning)
{
    // The elements at the same index belong together, so a status and its text are set as a pair.
    auto statuses = CmpiCpp::makeCmpiArray(ZMVUtil::broker(), 2, CMPI_uint16);
    auto texts = CmpiCpp::makeCmpiArray(ZMVUtil::broker(), 2, CMPI_string);
    statuses.setElementAt(0, static_cast<uint16_t>(meaning.status));
    texts.setElementAt(0, std::string(meaning.text));
    if (meaning.detailText) {
        statuses.setElementAt(1, meaning.detailCode);
        texts.setElementAt(1, std::string(meaning.detailText));
    }
    instance.addProperty("OperationalStatus", statuses);
    instance.addProperty("StatusDescriptions", texts);
}

} // namespace

void ZMV_VZLicense::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("Description", "The license details of Rilex Controller");
    addSameValue(instance, {"Name", "Caption"}, _license.getName());
    addVersion(instance, formatVersion(_license.getVersionString()));
    auto const& meaning = getStatusMeaning(_license.getOperationalStatus());
    instance.addProperty("HealthState", meaning.healthState);
    addStatuses(instance, meaning);
    instance.addProperty("ValidDaysSinceInstall", _license.getValidDaysSinceInstall());
    // The braces reject a narrowing conversion at compile time, so the date cannot be cut off
    // silently.
    instance.addProperty("InstallDate",
                         CmpiCpp::makeCmpiDateTime(ZMVUtil::broker(), time_t{_license.getInstallDate()}));
    instance.addProperty("IdentityInfoType", makeStringArray({_license.getIdentityInfoType()}));
    instance.addProperty("IdentityInfoValue", makeStringArray({_license.getIdentityInfoValue()}));
    instance.addProperty("LicenseType", static_cast<uint16_t>(_license.getLicenseType()));
}

} // namespace ZMV
