#include "boxes.h"

#include "questions.h"
#include "scsi.h"

#include <algorithm>

namespace {

constexpr uint8_t configurationPage[] = {0x1C, 1, 0x01, 0x10, 0x00, 0};
constexpr uint8_t statusPage[] = {0x1C, 1, 0x02, 0x10, 0x00, 0};
constexpr uint8_t manufacturerInformation[] = {0x40, 0x01, 0, 0};

SasFanStatus fanStatusOf(scsi::Elements const& fans)
{
    if (fans.good + fans.warning + fans.failed == 0)
        return fans.unknown ? SasFanStatus::unknown : SasFanStatus::none;
    if (fans.good + fans.warning == 0)
        return SasFanStatus::failed;
    return fans.warning + fans.failed + fans.absent == 0 ? SasFanStatus::ok : SasFanStatus::degraded;
}

SasPowerStatus powerStatusOf(scsi::Elements const& supplies)
{
    if (supplies.good + supplies.warning + supplies.failed == 0)
        return supplies.unknown ? SasPowerStatus::unknown : SasPowerStatus::notRedundant;
    if (supplies.good + supplies.warning == 0)
        return SasPowerStatus::failed;
    if (supplies.warning + supplies.failed != 0)
        return SasPowerStatus::degraded;
    return supplies.absent == 0 ? SasPowerStatus::redundant : SasPowerStatus::notRedundant;
}

SasTempSensorStatus tempSensorStatusOf(scsi::Elements const& sensors)
{
    if (sensors.failed != 0)
        return SasTempSensorStatus::critical;
    if (sensors.warning != 0)
        return SasTempSensorStatus::warning;
    if (sensors.good != 0)
        return SasTempSensorStatus::ok;
    return sensors.unknown ? SasTempSensorStatus::unknown : SasTempSensorStatus::none;
}

SasCondition conditionOf(SasBoxRecord const& box)
{
    if (box.fanStatus == SasFanStatus::failed || box.tempSensorStatus == SasTempSensorStatus::critical ||
        box.powerStatus == SasPowerStatus::failed)
        return SasCondition::failed;
    if (box.fanStatus == SasFanStatus::degraded || box.tempSensorStatus == SasTempSensorStatus::warning ||
        box.powerStatus == SasPowerStatus::degraded)
        return SasCondition::degraded;
    return SasCondition::ok;
}

void updateIdentity(Respondent const& ask, SasBoxRecord& box)
{
    auto const fromServices = ask(Respondent::inquiry);
    auto const fromExpander = fromServices ? std::nullopt : ask.askExpander(manufacturerInformation);
    if (!fromServices && !fromExpander)
        return;
    auto const identity = fromServices ? scsi::readInquiry(*fromServices) : scsi::readManufacturer(*fromExpander);
    box.vendorId = scsi::trimmed(identity.vendor);
    box.productId = scsi::trimmed(identity.product);
    box.productRevision = scsi::trimmed(identity.revision);
}

void forgetStatus(SasBoxRecord& box, SasCondition condition)
{
    box.fanStatus = SasFanStatus::unknown;
    box.tempSensorStatus = SasTempSensorStatus::unknown;
    box.powerStatus = SasPowerStatus::unknown;
    box.boxCondition = condition;
}

void updateStatus(SasHbaRecord& hba, Respondent const& ask, SasBoxRecord& box)
{
    auto const configuration = ask(configurationPage);
    auto const status = ask(statusPage);
    auto const enclosure = configuration && status ? scsi::readEnclosure(*configuration, *status) : std::nullopt;
    if (enclosure) {
        box.driveBayCount = enclosure->bays;
        box.fanStatus = fanStatusOf(enclosure->fans);
        box.powerStatus = powerStatusOf(enclosure->powerSupplies);
        box.tempSensorStatus = tempSensorStatusOf(enclosure->temperatures);
        box.boxCondition = conditionOf(box);
    }
    take(hba, box.condition, enclosure ? std::optional(box.boxCondition) : std::nullopt, box.locationText);
    if (!box.condition.now())
        forgetStatus(box, SasCondition::other);
}

SasBoxRecord& recordOf(SasHbaRecord& hba, host::SasDevice const& device)
{
    auto const known = std::ranges::find(hba.boxList, device.address, &SasBoxRecord::sasAddress);
    if (known != hba.boxList.end())
        return *known;
    auto& box = hba.boxList.emplace_back();
    box.boxNumber = static_cast<uint32_t>(hba.boxList.size());
    box.sasAddress = device.address;
    return box;
}

void updateBox(SasHbaRecord& hba, host::SasDevice const& device)
{
    auto& box = recordOf(hba, device);
    Respondent const ask(hba, device);
    box.listed = true;
    box.port = portName(device);
    box.locationText = portText(device) + " Box " + std::to_string(box.boxNumber);
    updateIdentity(ask, box);
    if (auto const answer = ask(Respondent::serialNumberPage))
        box.serialNumber = scsi::trimmed(scsi::readSerialNumber(*answer));
    updateStatus(hba, ask, box);
}

void markAsGone(SasBoxRecord& box)
{
    box.listed = false;
    box.condition = {};
    forgetStatus(box, SasCondition::failed);
}

} // namespace

void updateBoxes(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices)
{
    for (auto& box : hba.boxList)
        if (std::ranges::find(devices, box.sasAddress, &host::SasDevice::address) == devices.end())
            markAsGone(box);
    for (auto const& device : devices)
        if (device.kind == host::SasDevice::Kind::enclosure)
            updateBox(hba, device);
}

SasBoxRecord const* findBox(SasHbaRecord const& hba, host::SasAddress address)
{
    auto const box = std::ranges::find(hba.boxList, address, &SasBoxRecord::sasAddress);
    return box == hba.boxList.end() ? nullptr : &*box;
}

std::string portName(host::SasDevice const& device)
{
    return device.portName.empty() ? std::to_string(device.port) : device.portName;
}

std::string portText(host::SasDevice const& device)
{
    return (device.portName.empty() ? "Index " : "Port ") + portName(device);
}
