#include "ZMV_IPProtocolEndpoint.h"

namespace ZMV {

namespace {

// Returns the address at this position, or an empty address if the list has become shorter. An empty address is better
// than a missing property, because alerts contain the addresses of all published instances. If the property were
// missing in a single instance, the alerts would contain no addresses at all.
template <class Alias>
Alias getAddressOrEmpty(std::vector<Alias> const& addresses, size_t position)
{
    return position < addresses.size() ? addresses[position] : Alias();
}

} // namespace

std::string ZMV_IPProtocolEndpoint::addAndGetAddress(CmpiCpp::CmpiInstance& instance) const
{
    if (_family == IpFamily::ipv4) {
        auto const alias = getAddressOrEmpty(_port->record.getIPv4Addresses(), _position);
        instance.addProperty("IPv4Address", alias.address);
        instance.addProperty("SubnetMask", alias.subnetMask);
        return alias.address;
    }
    auto const alias = getAddressOrEmpty(_port->record.getIPv6Addresses(), _position);
    instance.addProperty("IPv6Address", alias.address);
    instance.addProperty("IPv6AddressType", uint16_t{5});
    instance.addProperty("IPv6SubnetPrefixLength", alias.prefixLength);
    instance.addProperty("PrefixLength", static_cast<uint8_t>(alias.prefixLength));
    return alias.address;
}

void ZMV_IPProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    _port->record.refresh();
    auto const status = _port->getStatus();
    auto const origin =
        getValue(_port->record, &EthernetPort::getAddressOrigin).value_or(EthAddressOriginEnum::unknown);
    instance.addProperty("AddressOrigin", static_cast<uint16_t>(origin));
    instance.addProperty("NameFormat", "Opaque Key. Unique scoped instance information 'VRT:ZMV_IPProtocolEndpoint:' "
                                       "concatenated with the class instance id number.");
    auto const address = addAndGetAddress(instance);
    instance.addProperty("ProtocolIFType", static_cast<uint16_t>(_family));
    addSameValue(instance, {"ElementName", "Caption"},
                 "IP Protocol Endpoint(" + std::to_string(_number) + ") for: " + address);
    instance.addProperty("Description", address);
    addHealthAndOperationalStatus(instance, {status, opstatusToString(status)});
}

} // namespace ZMV
