#include "RilexLicense.h"

#include "toValidText.h"

#include <algorithm>
#include <bit>
#include <ctime>

namespace {

// 1970 where the firmware tells no real day.
int32_t localMidnight(host::RaidLicense const& record)
{
    std::tm day = {};
    day.tm_year = record.installYear - 1900;
    day.tm_mon = record.installMonth - 1;
    day.tm_mday = record.installDay;
    day.tm_isdst = -1;
    return static_cast<int32_t>(std::clamp<std::time_t>(std::mktime(&day), 0, INT32_MAX));
}

uint32_t daysSince(int32_t moment)
{
    constexpr std::time_t day = 24 * 60 * 60;
    return std::max<std::time_t>(std::time(nullptr) - moment, 0) / day;
}

} // namespace

RilexLicense::RilexLicense(host::RaidLicense const& record)
    : _record(record), _installed(localMidnight(record)), _days(daysSince(_installed))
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
