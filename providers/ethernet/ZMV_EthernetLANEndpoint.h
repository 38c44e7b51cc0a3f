#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// Publishes the MAC address of a port.
class ZMV_EthernetLANEndpoint final : public EndpointElement {
public:
    ZMV_EthernetLANEndpoint(Publisher const& publisher, unsigned int number,
                            std::shared_ptr<NetworkPort const> const& port)
        : EndpointElement(publisher, "ZMV_EthernetLANEndpoint", makeNumberedId("ZMV_EthernetLANEndpoint", number)),
          _number(number),
          _port(port),
          _lastStatus(port->getStatus())
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    std::string makeLabel() const;
    // Returns the status of the port. If the port has become degraded after this instance was created, returns "error"
    // instead of "degraded". No reason for this replacement is known. The first call is an exception: it always returns
    // the actual status.
    operationalStatus updatePublishedStatus() const;

    unsigned int const _number;
    std::shared_ptr<NetworkPort const> const _port;
    mutable bool _firstReport = true; // true until a client has read the status for the first time
    mutable operationalStatus _lastStatus;
};

} // namespace ZMV
