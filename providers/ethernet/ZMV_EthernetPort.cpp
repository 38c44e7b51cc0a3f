#include "ZMV_EthernetPort.h"

#include "ethernetAlerts.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace ZMV {

namespace {

using Port = EthernetPort;
using Status = operationalStatus;

constexpr bool isBad(int status)
{
    return status == static_cast<int>(Status::degraded) || status == static_cast<int>(Status::error);
}

constexpr bool is(int status, Status expected)
{
    return status == static_cast<int>(expected);
}

constexpr AlertRule alertRules[] = {
    {portDeactivated, [](Change const& c) { return is(c.current, Status::dormant); }},
    {portActivated, [](Change const& c) { return is(c.current, Status::ok) && is(c.previous, Status::dormant); }},
    {connectivityRestored, [](Change const& c) { return is(c.current, Status::ok) && isBad(c.previous); }},
    {connectivityLost, [](Change const& c) { return isBad(c.current) && is(c.previous, Status::ok); }},
    {portFailed, [](Change const& c) { return isBad(c.current) && !is(c.previous, Status::ok); }},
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

template <class Value>
std::vector<Value> orOne(std::vector<Value> values, Value const& otherwise)
{
    return values.empty() ? std::vector{otherwise} : values;
}

} // namespace

ZMV_EthernetPort::ZMV_EthernetPort(Publisher const& publisher, std::shared_ptr<NetworkPort> const& port)
    : DeviceElement(publisher, "ZMV_EthernetPort", port->id("ZMV_EthernetPort")), _port(port)
{
}

void ZMV_EthernetPort::manageDynamic(Pass& pass)
{
    auto const status = getValue(_port->record, &Port::getPortStatus);
    if (!status)
        return;
    _firstReport = false;
    auto const before = std::exchange(_port->found.status, status);
    if (!before || before == status) // it has only now begun to answer, or says the same
        return;
    _port->found.timeOfLastStateChange = std::time(nullptr);
    _logger.info("old status: %d, new status: %d", static_cast<int>(*before), static_cast<int>(*status));
    if (!isIncluded())
        return;
    for (auto const event : findEvents(alertRules, {static_cast<int>(*before), static_cast<int>(*status)}))
        pass.raise(ethernetAlert(event, *_port, getPath().str(), _logger));
}

operationalStatus ZMV_EthernetPort::recordedStatus() const
{
    auto const found = _port->found.status.value_or(Status::unknown);
    bool const isSilent = !getValue(_port->record, &Port::getPortStatus);
    return isSilent && !isBad(static_cast<int>(found)) ? Status::unknown : found;
}

void ZMV_EthernetPort::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t notApplicable = 5, noState = 12;
    auto& record = _port->record;
    record.refresh();
    auto const code = [&](auto getter) { return static_cast<uint16_t>(getValueAsInt(record, getter).value_or(0)); };

    addSameValue(instance, {"Caption", "ElementName"}, _port->product());
    addTimeOfLastStateChange(instance, _port->found.timeOfLastStateChange);
    auto const address = _port->permanentAddress();
    instance.addProperty("PermanentAddress", address);
    if (!address.empty())
        instance.addProperty("Name", address);
    instance.addProperty("PortType", code(&Port::getPortType));
    instance.addProperty("LinkTechnology", code(&Port::getPortLinkType));
    instance.addProperty("PortNumber", code(&Port::getPortNumber));
    addIfKnown(instance, "VirtualPortNumber", record, &Port::getVirtualPortNumber);
    instance.addProperty("Description", _port->description());
    instance.addProperty("MaxSpeed", getValue(record, &Port::getPortSupportedSpeed).value_or(0));
    instance.addProperty("Speed", getValue(record, &Port::getPortSpeed).value_or(0));
    auto const frameSize = getValue(record, &Port::getPortMaxFrameSize).value_or(0);
    instance.addProperty("SupportedMaximumTransmissionUnit", frameSize);
    instance.addProperty("ActiveMaximumTransmissionUnit", frameSize);
    addIfKnown(instance, "AutoSense", record, &Port::getAutoSense);
    instance.addProperty("RequestedState", noState);
    instance.addProperty("EnabledState", notApplicable);
    addCapabilities(instance);
    auto addresses = orOne(record.networkAddresses, std::string());
    std::ranges::transform(addresses, addresses.begin(), withoutColons);
    instance.addProperty("NetworkAddresses", makeStringArray(addresses));
    addAllStatusProperties(instance);
}

void ZMV_EthernetPort::addCapabilities(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t unknown = 0;
    auto const capabilities = orOne(_port->record.getCapabilities(), unknown);
    std::vector<std::string> texts;
    std::ranges::transform(capabilities, std::back_inserter(texts), capabilityToString);
    instance.addProperty("Capabilities", makeUint16Array(capabilities));
    instance.addProperty("CapabilityDescriptions", makeStringArray(texts));
    instance.addProperty("EnabledCapabilities",
                         makeUint16Array(orOne(_port->record.getEnabledCapabilities(), unknown)));
}

// A port that becomes degraded shows as failed until a pass has seen it, except in the first report.
operationalStatus ZMV_EthernetPort::publishedStatus() const
{
    auto const status = _port->status();
    bool const isNews = !std::exchange(_firstReport, false) && _port->found.status && status != _port->found.status;
    return isNews && status == Status::degraded ? Status::error : status;
}

void ZMV_EthernetPort::addAllStatusProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const status = publishedStatus();
    addHealthAndOperationalStatus(instance, {status, opstatusToString(status)});
    if (auto const fullDuplex = getValue(_port->record, &Port::getFullDuplex))
        instance.addProperty("FullDuplex", *fullDuplex && status == Status::ok);
}

} // namespace ZMV
