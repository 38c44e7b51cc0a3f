/*
 * Turns status changes of a port into alerts, and describes the port to clients. Two paths share
 * the port object: manageDynamic() stores the status it reads in lastPass, whereas addProperties()
 * refreshes the record and leaves lastPass alone. The status for the group comes from lastPass
 * too, so it doesn't pick up a new status before a pass has stored it. Both paths clear
 * _firstReport, which decides whether a degraded port may be published as "error".
 */
#include "ZMV_EthernetPort.h"

#include "ethernetAlerts.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace ZMV {

namespace {

using Port = EthernetPort;
using Status = operationalStatus;

constexpr bool isFaulty(int status)
{
    return status == static_cast<int>(Status::degraded) || status == static_cast<int>(Status::error);
}

constexpr bool equals(int status, Status expected)
{
    return status == static_cast<int>(expected);
}

// At most one rule matches a change, so their order doesn't matter. From "ok" to "degraded" is
// connectivityLost, but from "dormant" or "degraded" to "error" is portFailed. A change from
// "unknown" to "ok" matches no rule.
constexpr AlertRule alertRules[] = {
    {portDeactivated, [](Change const& c) { return equals(c.current, Status::dormant); }},
    {portActivated,
     [](Change const& c) { return equals(c.current, Status::ok) && equals(c.previous, Status::dormant); }},
    {connectivityRestored, [](Change const& c) { return equals(c.current, Status::ok) && isFaulty(c.previous); }},
    {connectivityLost, [](Change const& c) { return isFaulty(c.current) && equals(c.previous, Status::ok); }},
    {portFailed, [](Change const& c) { return isFaulty(c.current) && !equals(c.previous, Status::ok); }},
};

char const* capabilityToString(uint16_t capability)
{
    switch (capability) {
    case 1: return "Other";
    case 2: return "Alert On LAN";
    case 3: return "Wake On LAN";
    default: return "Unknown";
    }
}

// Ensures that an array property has at least one element.
template <class Value>
std::vector<Value> getValuesOrDefault(std::vector<Value> values, Value const& defaultValue)
{
    return values.empty() ? std::vector{defaultValue} : values;
}

} // namespace

ZMV_EthernetPort::ZMV_EthernetPort(Publisher const& publisher, std::shared_ptr<NetworkPort> const& port)
    : DeviceElement(publisher, "ZMV_EthernetPort", port->makeId("ZMV_EthernetPort")), _port(port)
{
}

void ZMV_EthernetPort::manageDynamic(Pass& pass)
{
    auto const status = getValue(_port->record, &Port::getPortStatus);
    // The stored status survives while the port doesn't answer. If it was "ok" before the silence
    // and is "ok" afterwards, no change is seen.
    if (!status)
        return;
    _firstReport = false;
    auto const previousStatus = std::exchange(_port->lastPass.status, status);
    // The first status only sets the starting point. Returning here also protects the code below,
    // which dereferences previousStatus.
    bool const isFirstStatus = !previousStatus;
    if (isFirstStatus || previousStatus == status)
        return;
    _port->lastPass.timeOfLastStateChange = std::time(nullptr);
    _logger.info("old status: %d, new status: %d", static_cast<int>(*previousStatus), static_cast<int>(*status));
    // This check comes after the new status and the time have been stored, so an excluded port is
    // still tracked. If it fails while excluded and is included later, the old failure raises no
    // alert.
    if (!isIncluded())
        return;
    for (auto const event : findEvents(alertRules, {static_cast<int>(*previousStatus), static_cast<int>(*status)}))
        pass.raise(makeEthernetAlert(event, *_port, getPath().str(), _logger));
}

operationalStatus ZMV_EthernetPort::getStatusForGroup() const
{
    // Until a pass has stored a status, the result is "unknown", even if the port already answers.
    auto const lastStatus = _port->lastPass.status.value_or(Status::unknown);
    bool const hasStoppedResponding = !getValue(_port->record, &Port::getPortStatus);
    return hasStoppedResponding && !isFaulty(static_cast<int>(lastStatus)) ? Status::unknown : lastStatus;
}

void ZMV_EthernetPort::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t notApplicable = 5, noState = 12;
    auto& record = _port->record;
    // The refresh must come before the reads below, so that they all use the new values.
    record.refresh();
    // Converts a value to the 16-bit type of the property, with 0 for a value that can't be read.
    auto const getCode = [&](auto getter) { return static_cast<uint16_t>(getValueAsInt(record, getter).value_or(0)); };

    addSameValue(instance, {"Caption", "ElementName"}, _port->getProductName());
    addTimeOfLastStateChange(instance, _port->lastPass.timeOfLastStateChange);
    auto const address = _port->getPermanentAddress();
    instance.addProperty("PermanentAddress", address);
    if (!address.empty())
        instance.addProperty("Name", address);
    instance.addProperty("PortType", getCode(&Port::getPortType));
    instance.addProperty("LinkTechnology", getCode(&Port::getPortLinkType));
    instance.addProperty("PortNumber", getCode(&Port::getPortNumber));
    addIfKnown(instance, "VirtualPortNumber", record, &Port::getVirtualPortNumber);
    instance.addProperty("Description", _port->getDescription());
    instance.addProperty("MaxSpeed", getValue(record, &Port::getPortSupportedSpeed).value_or(0));
    instance.addProperty("Speed", getValue(record, &Port::getPortSpeed).value_or(0));
    auto const frameSize = getValue(record, &Port::getPortMaxFrameSize).value_or(0);
    // The record has a single frame size, so both properties get the same number, or 0 if it can't
    // be read.
    instance.addProperty("SupportedMaximumTransmissionUnit", frameSize);
    instance.addProperty("ActiveMaximumTransmissionUnit", frameSize);
    addIfKnown(instance, "AutoSense", record, &Port::getAutoSense);
    instance.addProperty("RequestedState", noState);
    instance.addProperty("EnabledState", notApplicable);
    addCapabilities(instance);
    auto addresses = getValuesOrDefault(record.networkAddresses, std::string());
    // This changes a copy, so the addresses in the record keep their colons. Without any
    // addresses, the array holds one empty string.
    std::ranges::transform(addresses, addresses.begin(), removeColons);
    instance.addProperty("NetworkAddresses", makeStringArray(addresses));
    addStatusProperties(instance);
}

void ZMV_EthernetPort::addCapabilities(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t unknown = 0;
    auto const capabilities = getValuesOrDefault(_port->record.getCapabilities(), unknown);
    std::vector<std::string> texts;
    // The texts keep the order of the codes, so that both arrays match by index: codes 3 and 2
    // give "Wake On LAN" and "Alert On LAN". An empty list gives code 0 and "Unknown".
    std::ranges::transform(capabilities, std::back_inserter(texts), capabilityToString);
    instance.addProperty("Capabilities", makeUint16Array(capabilities));
    instance.addProperty("CapabilityDescriptions", makeStringArray(texts));
    instance.addProperty("EnabledCapabilities",
                         makeUint16Array(getValuesOrDefault(_port->record.getEnabledCapabilities(), unknown)));
}

operationalStatus ZMV_EthernetPort::updatePublishedStatus() const
{
    auto const status = _port->getStatus();
    // The exchange stands first so that each call clears the flag, even before any pass. If the
    // last pass stored "ok" and the port is now "degraded", the result is "error"; once a pass has
    // stored "degraded", it is "degraded" again.
    bool const hasChanged =
        !std::exchange(_firstReport, false) && _port->lastPass.status && status != _port->lastPass.status;
    return hasChanged && status == Status::degraded ? Status::error : status;
}

void ZMV_EthernetPort::addStatusProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const status = updatePublishedStatus();
    addHealthAndOperationalStatus(instance, {status, opstatusToString(status)});
    // Without a readable duplex mode the property is left out. A full-duplex port that isn't "ok"
    // publishes false.
    if (auto const fullDuplex = getValue(_port->record, &Port::getFullDuplex))
        instance.addProperty("FullDuplex", *fullDuplex && status == Status::ok);
}

} // namespace ZMV
