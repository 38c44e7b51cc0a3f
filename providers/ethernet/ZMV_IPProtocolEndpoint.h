#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

enum class IpFamily : uint16_t { ipv4 = 4096, ipv6 = 4097 }; // values of the property "ProtocolIFType"

// Publishes an IP address of a port. Each instance has a fixed position in the port's list of addresses, and publishes
// the address that is currently at this position.
class ZMV_IPProtocolEndpoint final : public EndpointElement {
public:
    ZMV_IPProtocolEndpoint(Publisher const& publisher, unsigned int number, IpFamily family, size_t position,
                           std::shared_ptr<NetworkPort> const& port)
        : EndpointElement(publisher, "ZMV_IPProtocolEndpoint", makeNumberedId("ZMV_IPProtocolEndpoint", number)),
          _number(number),
          _family(family),
          _position(position),
          _port(port)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    // Adds the properties of the IP address, and returns the address as text.
    std::string addAndGetAddress(CmpiCpp::CmpiInstance& instance) const;

    unsigned int const _number;
    IpFamily const _family;
    size_t const _position;
    std::shared_ptr<NetworkPort> const _port;
};

} // namespace ZMV
