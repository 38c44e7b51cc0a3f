/*
 * Wraps the firmware's record of an enclosure. The constructor cleans the texts in its own copy of
 * the record, and the other methods derive an identity, an overall status and display texts from
 * that copy.
 */
#include "RilexEnclosure.h"

#include "codeTexts.h"
#include "toValidText.h"

RilexEnclosure::RilexEnclosure(host::RaidEnclosure const& record) : _record(record)
{
    for (auto* const text : {&_record.serialNumber, &_record.model, &_record.manufacturer, &_record.fwVersion})
        *text = ZMV::toValidText(*text);
}

RilexIdentity RilexEnclosure::getIdentity() const
{
    auto const box = std::to_string(_record.enclosureBoxNumber);
    // The box number is part of the identity even if there is a serial number, so an enclosure
    // whose box number changes gets a new identity.
    return {_record.serialNumber, _record.serialNumber.empty() ? box + ' ' + pathsToPortStr(getPaths()) : box};
}

RilexEnclosure RilexEnclosure::copyWithUnknownStatus() const
{
    auto enclosure = *this;
    auto& record = enclosure._record;
    // The value 0 matches no enumerator of the three status types, so getOverallStatus() returns
    // `ok` for such a copy.
    record.fanStatus = record.powerSupplyStatus = record.tempSensorStatus = 0;
    return enclosure;
}

EnclosureStatusTypeEnum RilexEnclosure::getOverallStatus() const
{
    using Fans = EnclosureFanStatusTypeEnum;
    using Supplies = EnclosurePowerSupplyStatusTypeEnum;
    using Temperature = EnclosureTempSensorStatusTypeEnum;
    auto const fans = getFanStatus();
    auto const temperature = getTempSensorStatus();
    // Errors are checked first because they outrank every degraded part. Power supplies can't
    // cause an error, only the degraded status below.
    if (fans == Fans::failed || temperature == Temperature::critical)
        return EnclosureStatusTypeEnum::error;
    if (fans == Fans::degraded || getPowerSupplyStatus() == Supplies::redundantDegraded ||
        temperature == Temperature::warning)
        return EnclosureStatusTypeEnum::degraded;
    return EnclosureStatusTypeEnum::ok;
}

std::string RilexEnclosure::OverallStatusToStr(EnclosureStatusTypeEnum status)
{
    switch (status) {
    case EnclosureStatusTypeEnum::ok: return "OK";
    case EnclosureStatusTypeEnum::degraded: return "Degraded";
    case EnclosureStatusTypeEnum::error: return "Error";
    }
    // Reached only by a number that was cast to the enum without being one of its enumerators.
    return "Unknown";
}

std::string RilexEnclosure::FanStatusToStr(EnclosureFanStatusTypeEnum status)
{
    // The texts must keep the order of the enumerators, which start at 0x8000. For example, 0x8002
    // is `degraded`, the third text.
    return getCodeText({"Not Detected", "OK", "Degraded", "Failed"}, status, "Unknown", 0x8000);
}

std::string RilexEnclosure::PowerSupplyStatusToStr(EnclosurePowerSupplyStatusTypeEnum status)
{
    return getCodeText({"Not Detected", "Non Redundant", "Redundant", "Redundant Degraded"}, status, "Unknown", 0x8004);
}

std::string RilexEnclosure::TempSensorStatusToStr(EnclosureTempSensorStatusTypeEnum status)
{
    return getCodeText({"Not Detected", "OK", "Warning", "Critical"}, status, "Unknown", 0x8008);
}
