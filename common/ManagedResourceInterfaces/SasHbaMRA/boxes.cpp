#include "boxes.h"

#include "DeviceConnection.h"
#include "scsi.h"

#include <algorithm>

namespace {

constexpr uint8_t configurationPage[] = {0x1C, 1, 0x01, 0x10, 0x00, 0};
constexpr uint8_t statusPage[] = {0x1C, 1, 0x02, 0x10, 0x00, 0};
constexpr uint8_t manufacturerInformation[] = {0x40, 0x01, 0, 0};

// `isFanMissing` is true if there have been more fans before.
SasFanStatus getFanStatus(scsi::ElementCounts const& fans, bool isFanMissing)
{
    if (fans.good + fans.warning + fans.failed == 0 && fans.unknown)
        return SasFanStatus::unknown;
    if (fans.good + fans.warning == 0)
        return fans.failed || isFanMissing ? SasFanStatus::failed : SasFanStatus::none;
    return fans.warning + fans.failed == 0 && !isFanMissing ? SasFanStatus::ok : SasFanStatus::degraded;
}

SasPowerStatus getPowerStatus(scsi::ElementCounts const& supplies)
{
    if (supplies.good + supplies.warning + supplies.failed == 0)
        return supplies.unknown ? SasPowerStatus::unknown : SasPowerStatus::notRedundant;
    if (supplies.good + supplies.warning == 0)
        return SasPowerStatus::failed;
    if (supplies.warning + supplies.failed != 0)
        return SasPowerStatus::degraded;
    return supplies.absent == 0 ? SasPowerStatus::redundant : SasPowerStatus::notRedundant;
}

SasTempSensorStatus getTempSensorStatus(scsi::ElementCounts const& sensors)
{
    if (sensors.failed != 0)
        return SasTempSensorStatus::critical;
    if (sensors.warning != 0)
        return SasTempSensorStatus::warning;
    if (sensors.good != 0)
        return SasTempSensorStatus::ok;
    return sensors.unknown ? SasTempSensorStatus::unknown : SasTempSensorStatus::none;
}

SasCondition determineCondition(SasBoxRecord const& box)
{
    if (box.fanStatus == SasFanStatus::failed || box.tempSensorStatus == SasTempSensorStatus::critical ||
        box.powerStatus == SasPowerStatus::failed)
        return SasCondition::failed;
    if (box.fanStatus == SasFanStatus::degraded || box.tempSensorStatus == SasTempSensorStatus::warning ||
        box.powerStatus == SasPowerStatus::degraded)
        return SasCondition::degraded;
    return SasCondition::ok;
}

void updateIdentity(DeviceConnection const& connection, SasBoxRecord& box)
{
    auto const inquiry = connection.sendScsi(DeviceConnection::inquiry);
    auto const manufacturer = inquiry ? std::nullopt : connection.sendSmp(manufacturerInformation);
    if (!inquiry && !manufacturer)
        return;
    auto const identity = inquiry ? scsi::parseInquiry(*inquiry) : scsi::parseManufacturer(*manufacturer);
    box.vendorId = scsi::trim(identity.vendor);
    box.productId = scsi::trim(identity.product);
    box.productRevision = scsi::trim(identity.revision);
}

// Sets the condition of an enclosure whose details can't be read. The status of its fans, temperature sensors and power
// supplies becomes unknown.
void setConditionAndResetDetails(SasBoxRecord& box, SasCondition condition)
{
    box.fanStatus = SasFanStatus::unknown;
    box.tempSensorStatus = SasTempSensorStatus::unknown;
    box.powerStatus = SasPowerStatus::unknown;
    box.boxCondition = condition;
}

void updateStatus(SasHbaRecord& hba, DeviceConnection const& connection, SasBoxRecord& box)
{
    auto const configuration = connection.sendScsi(configurationPage);
    auto const status = connection.sendScsi(statusPage);
    auto const enclosure = configuration && status ? scsi::parseEnclosure(*configuration, *status) : std::nullopt;
    if (enclosure) {
        box.driveBayCount = enclosure->bays;
        // Some enclosures also list connectors for fans that they never had. So an absent fan is only missing if there
        // have been more fans before.
        auto const& fans = enclosure->fans;
        auto const fanCount = fans.good + fans.warning + fans.failed;
        box.highestFanCount = std::max(box.highestFanCount, fanCount);
        box.fanStatus = getFanStatus(fans, fanCount + fans.unknown < box.highestFanCount);
        box.powerStatus = getPowerStatus(enclosure->powerSupplies);
        box.tempSensorStatus = getTempSensorStatus(enclosure->temperatures);
        box.boxCondition = determineCondition(box);
    }
    storeReadResult(hba, box.condition, enclosure ? std::optional(box.boxCondition) : std::nullopt, box.locationText);
    if (!box.condition.current())
        setConditionAndResetDetails(box, SasCondition::other);
}

SasBoxRecord& findOrAddBox(SasHbaRecord& hba, host::SasDevice const& enclosure)
{
    auto const known = std::ranges::find(hba.boxList, enclosure.address, &SasBoxRecord::sasAddress);
    if (known != hba.boxList.end())
        return *known;
    auto& box = hba.boxList.emplace_back();
    box.boxNumber = static_cast<uint32_t>(hba.boxList.size());
    box.sasAddress = enclosure.address;
    return box;
}

void updateBox(SasHbaRecord& hba, host::SasDevice const& enclosure)
{
    auto& box = findOrAddBox(hba, enclosure);
    DeviceConnection const connection(hba, enclosure);
    box.listed = true;
    box.port = getPortNameOrIndex(enclosure);
    box.locationText = describePort(enclosure) + " Box " + std::to_string(box.boxNumber);
    updateIdentity(connection, box);
    if (auto const page = connection.sendScsi(DeviceConnection::serialNumberPage))
        box.serialNumber = scsi::trim(scsi::parseSerialNumber(*page));
    updateStatus(hba, connection, box);
}

void markAsRemoved(SasBoxRecord& box)
{
    box.listed = false;
    box.condition = {};
    setConditionAndResetDetails(box, SasCondition::failed);
}

} // namespace

void updateBoxes(SasHbaRecord& hba, std::vector<host::SasDevice> const& devices)
{
    for (auto& box : hba.boxList)
        if (std::ranges::find(devices, box.sasAddress, &host::SasDevice::address) == devices.end())
            markAsRemoved(box);
    for (auto const& device : devices)
        if (device.kind == host::SasDevice::Kind::enclosure)
            updateBox(hba, device);
}

SasBoxRecord const* findBox(SasHbaRecord const& hba, host::SasAddress address)
{
    auto const box = std::ranges::find(hba.boxList, address, &SasBoxRecord::sasAddress);
    return box == hba.boxList.end() ? nullptr : &*box;
}

std::string getPortNameOrIndex(host::SasDevice const& device)
{
    return device.portName.empty() ? std::to_string(device.port) : device.portName;
}

std::string describePort(host::SasDevice const& device)
{
    return (device.portName.empty() ? "Index " : "Port ") + getPortNameOrIndex(device);
}
