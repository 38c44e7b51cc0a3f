#include "RilexPhysicalDisk.h"

#include "codeTexts.h"
#include "toValidText.h"

#include <cstdio>
#include <utility>

namespace {

bool isPrintable(char character)
{
    return character >= ' ' && character <= '~';
}

// Returns the characters before the first unprintable character, but at most 40. Returns an empty string if there are
// only blanks.
std::string parseSerialNumber(std::string const& raw)
{
    constexpr size_t maxLength = 40;
    std::string const text(raw.begin(), std::ranges::find_if_not(raw, isPrintable));
    return text.find_first_not_of(' ') == text.npos ? "" : text.substr(0, maxLength);
}

} // namespace

RilexPhysicalDisk::RilexPhysicalDisk(host::RaidDrive const& record, bool canAuthenticateCarriers)
    : _record(record), _canAuthenticateCarriers(canAuthenticateCarriers)
{
    _record.serialNumber = _reportedSerialNumber = parseSerialNumber(record.serialNumber);
    for (auto* const text : {&_record.model, &_record.manufacturer, &_record.firmWareRevision})
        *text = ZMV::toValidText(*text);
}

RilexIdentity RilexPhysicalDisk::getIdentity() const
{
    if (!_record.serialNumber.empty())
        return {removeBlanks(_record.serialNumber), ""};
    auto const place = std::to_string(_record.enclosureBoxNumber) + ':' + std::to_string(_record.bay);
    return {"", _isIdentifiedByPort ? place + ':' + getPort() : place};
}

bool RilexPhysicalDisk::useNextIdentity()
{
    if (_record.serialNumber.empty())
        return !std::exchange(_isIdentifiedByPort, true);
    _record.serialNumber.clear();
    return true;
}

bool RilexPhysicalDisk::copyPreviousIdentity(std::vector<RilexPhysicalDisk> const& previousDrives)
{
    auto const found =
        std::ranges::find_if(previousDrives, [&](auto const& drive) { return isSameDriveInSamePlace(drive); });
    if (found == previousDrives.end())
        return false;
    _record.serialNumber = found->_record.serialNumber;
    _isIdentifiedByPort = found->_isIdentifiedByPort;
    return true;
}

bool RilexPhysicalDisk::isSameDriveInSamePlace(RilexPhysicalDisk const& previous) const
{
    return isInSameBayAs(previous) && _reportedSerialNumber == previous._reportedSerialNumber &&
           getPort() == previous.getPort();
}

bool RilexPhysicalDisk::isInSameBayAs(RilexPhysicalDisk const& other) const
{
    return _record.enclosureBoxNumber == other._record.enclosureBoxNumber && _record.bay == other._record.bay;
}

RilexPhysicalDisk RilexPhysicalDisk::copyWithUnknownStatus() const
{
    auto drive = *this;
    drive._record.status = static_cast<uint32_t>(RilexPhysicalDiskStatusEnum::unknown);
    return drive;
}

std::string RilexPhysicalDisk::getPort() const
{
    return _record.paths.empty() ? "" : getPaths().front().getPort();
}

RilexPhysicalDiskConfigEnum RilexPhysicalDisk::getConfiguration() const
{
    using enum RilexPhysicalDiskConfigEnum;
    return _record.spare ? spare : _record.configured ? data : unconfigured;
}

RilexPhysicalDiskNegotiatedDataWidthEnum RilexPhysicalDisk::getNegotiatedWidth() const
{
    using Width = RilexPhysicalDiskNegotiatedDataWidthEnum;
    switch (getInterface()) {
    case RilexPhysicalDiskInterfaceEnum::parallel: return Width(_record.negotiatedWidth);
    case RilexPhysicalDiskInterfaceEnum::SATA:
    case RilexPhysicalDiskInterfaceEnum::SAS: return Width::one;
    default: return Width::unknown;
    }
}

int RilexPhysicalDisk::getLifeRemaining() const
{
    if (_record.wearValue == 0)
        return -1;
    int64_t const hours = _record.totalPowerOnHours;
    auto const days = (hours * 10000 / _record.wearValue - hours) / 24;
    return static_cast<int>(std::clamp<int64_t>(days, 0, INT32_MAX));
}

RilexPhysicalDiskSSDWearStatusEnum RilexPhysicalDisk::getSSDWearStatus() const
{
    using enum RilexPhysicalDiskSSDWearStatusEnum;
    if (!_record.supportsGasGauge)
        return ok;
    if (_record.wornOut)
        return wornOut;
    if (_record.wearValue > 9799)
        return twoPercentLeft;
    if (_record.wearValue > 9499)
        return fivePercentLeft;
    auto const days = getLifeRemaining();
    return days >= 0 && days <= 56 ? fiftySixDaysLeft : ok;
}

RilexPhysicalDiskAuthStatusEnum RilexPhysicalDisk::getTallowCarrierAuthStatus() const
{
    using enum RilexPhysicalDiskAuthStatusEnum;
    if (!_canAuthenticateCarriers)
        return notSupported;
    auto const status = RilexPhysicalDiskAuthStatusEnum(_record.tallowCarrierAuthStatus);
    return status == passed || status == failed ? status : other;
}

int RilexPhysicalDisk::getTallowCarrierAppFWRev() const
{
    return getTallowCarrierAuthStatus() == RilexPhysicalDiskAuthStatusEnum::passed ? _record.tallowCarrierAppFWRev : -1;
}

int RilexPhysicalDisk::getTallowCarrierBootLoaderFWRev() const
{
    return getTallowCarrierAuthStatus() == RilexPhysicalDiskAuthStatusEnum::passed
               ? _record.tallowCarrierBootLoaderFWRev
               : -1;
}

std::string RilexPhysicalDisk::diskStatusToStr(RilexPhysicalDiskStatusEnum status)
{
    using enum RilexPhysicalDiskStatusEnum;
    switch (status) {
    case ok: return "OK";
    case predictiveFailure: return "Predictive Failure";
    case failed:
    case failedOnAllPaths: return "Error";
    case onePathFailed: return "Path In Error";
    case rebuilding: return "Rebuilding";
    case wornOut: return "SSD Wear Out";
    case notAuthenticated: return "Not Authenticated";
    default: return "Unknown";
    }
}

std::string RilexPhysicalDisk::diskConfigToStr(RilexPhysicalDiskConfigEnum configuration)
{
    return getCodeText({"Unknown", "Unconfigured", "Data", "Spare", "Non RAID"}, configuration, "Unknown");
}

std::string RilexPhysicalDisk::SSDWearStatusToStr(RilexPhysicalDiskSSDWearStatusEnum status)
{
    return getCodeText({"OK", "56 day threshold reached", "5 percent threshold reached", "2 percent threshold reached",
                        "SSD wear out"},
                       status, "Unknown", 1);
}

std::string RilexPhysicalDisk::diskLastFailureReasonToStr(RilexPhysicalDiskLastFailureReasonEnum reason)
{
    if (reason == RilexPhysicalDiskLastFailureReasonEnum::unknown)
        return "Unknown";
    char text[32];
    std::snprintf(text, sizeof text, "Failure reason 0x%02x", static_cast<uint8_t>(reason));
    return text;
}
