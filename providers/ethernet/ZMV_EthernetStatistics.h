#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// Publishes the statistics of a port, such as the number of bytes received.
class ZMV_EthernetStatistics final : public IdentifiedElement {
public:
    ZMV_EthernetStatistics(Publisher const& publisher, std::shared_ptr<NetworkPort const> const& port)
        : IdentifiedElement(publisher, "ZMV_EthernetStatistics", port->makeId("ZMV_EthernetStatistics")), _port(port)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<NetworkPort const> const _port;
};

} // namespace ZMV
