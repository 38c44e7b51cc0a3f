/*
 * Keeps the data of a management processor up to date, raises alerts about its problems and
 * describes it as a CIM computer system. manageDynamic() refreshes the shared ManagementProcessor
 * object in each pass, and addProperties() builds the instance from that object when it is needed.
 * Alerts depend on the change between two passes, for which _lastProblems keeps the earlier state.
 */
#include "ZMV_ManagementProcessor.h"

#include "Pass.h"
#include "mpAlerts.h"

#include <utility>

namespace ZMV {

using Data = MPMRADataObject;

void ZMV_ManagementProcessor::manageDynamic(Pass& pass)
{
    // Comes before the check of indicationsEnabled, because the properties need current data even
    // if nobody listens for alerts. The early return leaves _lastProblems alone, so a problem that
    // begins while indications are off and still exists later is reported in the first pass with
    // indications on.
    _processor->updateData();
    if (!pass.indicationsEnabled)
        return;
    auto const& data = _processor->getData();
    // A value that can't be read counts as "no problem". If it is readable again later and still
    // shows the problem, the alert is raised again.
    Problems const current = {getValue(data, &Data::getMPHackerAttemptThresholdExceeded).value_or(false),
                              getValue(data, &Data::getMPSelfTestError).value_or(0)};
    auto const previous = std::exchange(_lastProblems, current);

    if (current.loginThresholdExceeded && !previous.loginThresholdExceeded)
        pass.raise(
            makeMPAlert(mpLoginThresholdReached, getValue(data, &Data::getMPHackerAttemptThreshold).value_or(0)));
    // Only the step from zero to nonzero raises the alert. If successive passes read 0, 4, 6, 0
    // and 2, alerts are raised for the 4 and for the last 2, but not for the change from 4 to 6.
    if (current.selfTestError && !previous.selfTestError)
        pass.raise(makeMPAlert(mpSelfTestFailed, static_cast<int32_t>(current.selfTestError)));
}

void ZMV_ManagementProcessor::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const& data = _processor->getData();
    // One reading serves all status properties below, so they can't contradict each other.
    // HealthState follows the processor status alone; the network interface only adds a second
    // operational status, and only if the processor isn't disabled.
    auto const state = _processor->readState();
    std::vector<ElementStatus> statuses = {
        {state.processorStatus, "Management Processor Status: " + opstatusToString(state.processorStatus)}};
    if (_processor->getEnabledState() != mpEnabledEnum::disabled)
        statuses.push_back({state.nicStatus, std::string("Management Processor NIC Status: ") + state.nicStatusText});

    instance.addProperty("Caption", _processor->getLabel());
    instance.addProperty("Description", "JQ Management Processor - " + _processor->getProductName());
    instance.addProperty("ElementName", _processor->getLabel());
    instance.addProperty("HealthState", ZMVUtil::opstatusToHealthState(state.processorStatus));
    addFixedEnabledState(instance, static_cast<uint16_t>(_processor->getEnabledState()));
    instance.addProperty("ResetCapability", uint16_t{4}); // 4: enabled
    addIfKnownAs<uint16_t>(instance, "ControllerType", data, &Data::getMPType);
    addOperationalStatus(instance, statuses);
    instance.addProperty("Dedicated", makeUint16Array({14})); // 14: management controller
    addIfKnown(instance, "HardwareVersion", data, &Data::getMPHWVer);
    addIfKnown(instance, "UniqueIdentifier", data, &Data::getMPUID);
    addNetworkProperties(instance);
    instance.addProperty("NICCondition", makeUint16Array({static_cast<uint16_t>(state.nicCondition)}));
    addIfKnownAs<uint16_t>(instance, "ActiveLicense", data, &Data::getMPLicense);
}

void ZMV_ManagementProcessor::addNetworkProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const& data = _processor->getData();
    addIfKnown(instance, "HostName", data, &Data::getMPHostName);
    addIfKnown(instance, "IPv6Address", data, &Data::getMPIPv6Addr);
    addIfKnown(instance, "IPv6SubnetPrefixLength", data, &Data::getMPIPv6SubnetPrefixLength);
    // "IPAddress" and "IPv4Address" carry the same value, so a change to one of them must be made
    // to the other too.
    addIfKnown(instance, "IPAddress", data, &Data::getMPIPv4Addr);
    addIfKnown(instance, "IPv4Address", data, &Data::getMPIPv4Addr);
    addIfKnown(instance, "IPv4SubnetMask", data, &Data::getMPIPv4SubnetMask);
    addIfKnown(instance, "PermanentAddress", data, &Data::getMPPermanentAddr);
    std::vector<std::string> gateways;
    // The IPv4 gateway comes before the IPv6 gateway, and an unknown one is skipped without
    // leaving a gap. The property is missing if both are unknown, whereas "SupportedProtocols"
    // below is added even if its list is empty.
    for (auto const getter : {&Data::getMPIPv4GatewayAddr, &Data::getMPIPv6GatewayAddr}) {
        if (auto const gateway = getValue(data, getter))
            gateways.push_back(*gateway);
    }
    if (!gateways.empty())
        instance.addProperty("GatewayIPAddresses", makeStringArray(gateways));
    addIfKnown(instance, "URL", data, &Data::getMPURL);
    std::vector<uint16_t> protocols;
    for (auto const protocol : data.getMPData().mpProtocols)
        protocols.push_back(static_cast<uint16_t>(protocol));
    instance.addProperty("SupportedProtocols", makeUint16Array(protocols));
}

} // namespace ZMV
