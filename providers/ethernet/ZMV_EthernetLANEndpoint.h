#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// A port's hardware address on its network.
class ZMV_EthernetLANEndpoint final : public EndpointElement {
public:
    ZMV_EthernetLANEndpoint(Publisher const& publisher, unsigned int number,
                            std::shared_ptr<NetworkPort const> const& port)
        : EndpointElement(publisher, "ZMV_EthernetLANEndpoint", makeNumberedId("ZMV_EthernetLANEndpoint", number)),
          _number(number),
          _port(port),
          _lastStatus(port->status())
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    std::string label() const;
    operationalStatus publishedStatus() const;

    unsigned int const _number;
    std::shared_ptr<NetworkPort const> const _port;
    mutable bool _firstReport = true;
    mutable operationalStatus _lastStatus;
};

} // namespace ZMV
