#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// Publishes the default gateway of a port.
class ZMV_EthernetRemoteServiceAccessPoint final : public EndpointElement {
public:
    ZMV_EthernetRemoteServiceAccessPoint(Publisher const& publisher, std::shared_ptr<NetworkPort const> const& port);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<NetworkPort const> const _port;
};

} // namespace ZMV
