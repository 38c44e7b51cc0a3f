#include "RilexLicense.h"

#include "toValidText.h"

#include <algorithm>
#include <bit>
#include <ctime>

namespace {

// Returns midnight of the installation day in local time, in seconds since 1970. Returns 0 for dates before 1970, which
// occur if the firmware doesn't know the day.
int32_t getInstallTime(host::RaidLicense const& record)
{
    std::tm day = {};
    day.tm_year = record.installYear - 1900;
    day.tm_mon = record.installMonth - 1;
    day.tm_mday = record.installDay;
    day.tm_isdst = -1;
    return static_cast<int32_t>(std::clamp<std::time_t>(std::mktime(&day), 0, INT32_MAX));
}

uint32_t countDaysSince(int32_t time)
{
    constexpr std::time_t secondsPerDay = 24 * 60 * 60;
    return std::max<std::time_t>(std::time(nullptr) - time, 0) / secondsPerDay;
}

} // namespace

RilexLicense::RilexLicense(host::RaidLicense const& record)
    : _record(record), _installTime(getInstallTime(record)), _daysSinceInstall(countDaysSince(_installTime))
{
    for (auto* const text : {&_record.name, &_record.identityInfoType, &_record.identityInfoValue})
        *text = ZMV::toValidText(*text);
}

JQVZLicenseOperationalStatusEnum RilexLicense::getOperationalStatus() const
{
    using enum JQVZLicenseOperationalStatusEnum;
    return _record.status ? JQVZLicenseOperationalStatusEnum(uint32_t(firstFault) + std::countr_zero(_record.status))
                          : unknown;
}
