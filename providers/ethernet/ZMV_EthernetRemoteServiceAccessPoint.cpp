/*
 * Describes the default gateway of a port. The ID is built once from the port's device name and
 * also serves as ElementName, whereas the gateway is read each time the properties are built.
 */
#include "ZMV_EthernetRemoteServiceAccessPoint.h"

namespace ZMV {

ZMV_EthernetRemoteServiceAccessPoint::ZMV_EthernetRemoteServiceAccessPoint(
    Publisher const& publisher, std::shared_ptr<NetworkPort const> const& port)
    : EndpointElement(publisher, "ZMV_EthernetRemoteServiceAccessPoint",
                      "RemoteServiceAccessPoint: Gateway for " +
                          getValue(port->record, &EthernetPort::getOsDeviceName).value_or("unknown port")),
      _port(port)
{
}

void ZMV_EthernetRemoteServiceAccessPoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t ipv4 = 3, ipv6 = 4, defaultGateway = 2;
    instance.addProperty("ElementName", id());
    // Without a gateway, the instance is still published, but has no InfoFormat and no AccessInfo.
    if (auto const route = getValue(_port->record, &EthernetPort::getDefaultGateway)) {
        // Any family other than "ipv4" is treated as IPv6, where the prefix length follows a
        // slash, such as "/64", instead of a netmask.
        bool const isIpv4 = route->family == "ipv4";
        instance.addProperty("InfoFormat", isIpv4 ? ipv4 : ipv6);
        instance.addProperty("AccessInfo", isIpv4 ? route->gateway + " Netmask: " + route->netmask
                                                  : route->gateway + "/" + std::to_string(route->prefixLength));
    }
    instance.addProperty("AccessContext", defaultGateway);
}

} // namespace ZMV
