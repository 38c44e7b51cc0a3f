#include "ZMV_ManagementProcessor.h"

#include "Pass.h"
#include "mpAlerts.h"

#include <utility>

namespace ZMV {

using Data = MPMRADataObject;

void ZMV_ManagementProcessor::manageDynamic(Pass& pass)
{
    _processor->refresh();
    if (!pass.indicationsEnabled)
        return;
    auto const& data = _processor->data();
    Troubles const now = {getValue(data, &Data::getMPHackerAttemptThresholdExceeded).value_or(false),
                          getValue(data, &Data::getMPSelfTestError).value_or(0)};
    auto const before = std::exchange(_lastTroubles, now);

    if (now.loginThresholdExceeded && !before.loginThresholdExceeded)
        pass.raise(mpAlert(mpLoginThresholdReached, getValue(data, &Data::getMPHackerAttemptThreshold).value_or(0)));
    if (now.selfTestError && !before.selfTestError)
        pass.raise(mpAlert(mpSelfTestFailed, static_cast<int32_t>(now.selfTestError)));
}

void ZMV_ManagementProcessor::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const& data = _processor->data();
    auto const state = _processor->readState();
    std::vector<ElementStatus> statuses = {
        {state.processor, "Management Processor Status: " + opstatusToString(state.processor)}};
    if (_processor->enabled() != mpEnabledEnum::disabled)
        statuses.push_back({state.network, std::string("Management Processor NIC Status: ") + state.networkText});

    instance.addProperty("Caption", _processor->label());
    instance.addProperty("Description", "JQ Management Processor - " + _processor->product());
    instance.addProperty("ElementName", _processor->label());
    instance.addProperty("HealthState", ZMVUtil::opstatusToHealthState(state.processor));
    addFixedEnabledState(instance, static_cast<uint16_t>(_processor->enabled()));
    instance.addProperty("ResetCapability", uint16_t{4}); // enabled
    addIfKnownAs<uint16_t>(instance, "ControllerType", data, &Data::getMPType);
    addOperationalStatus(instance, statuses);
    instance.addProperty("Dedicated", makeUint16Array({14})); // to management
    addIfKnown(instance, "HardwareVersion", data, &Data::getMPHWVer);
    addIfKnown(instance, "UniqueIdentifier", data, &Data::getMPUID);
    addNetwork(instance);
    instance.addProperty("NICCondition", makeUint16Array({static_cast<uint16_t>(state.condition)}));
    addIfKnownAs<uint16_t>(instance, "ActiveLicense", data, &Data::getMPLicense);
}

void ZMV_ManagementProcessor::addNetwork(CmpiCpp::CmpiInstance& instance) const
{
    auto const& data = _processor->data();
    addIfKnown(instance, "HostName", data, &Data::getMPHostName);
    addIfKnown(instance, "IPv6Address", data, &Data::getMPIPv6Addr);
    addIfKnown(instance, "IPv6SubnetPrefixLength", data, &Data::getMPIPv6SubnetPrefixLength);
    addIfKnown(instance, "IPAddress", data, &Data::getMPIPv4Addr);
    addIfKnown(instance, "IPv4Address", data, &Data::getMPIPv4Addr);
    addIfKnown(instance, "IPv4SubnetMask", data, &Data::getMPIPv4SubnetMask);
    addIfKnown(instance, "PermanentAddress", data, &Data::getMPPermanentAddr);
    std::vector<std::string> gateways;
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
