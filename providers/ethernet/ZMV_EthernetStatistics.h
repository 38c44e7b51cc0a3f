#pragma once

#include "Element.h"
#include "NetworkPort.h"

namespace ZMV {

// What a port counts.
class ZMV_EthernetStatistics final : public IdentifiedElement {
public:
    ZMV_EthernetStatistics(Publisher const& by, std::shared_ptr<NetworkPort const> const& port)
        : IdentifiedElement(by, "ZMV_EthernetStatistics", port->id("ZMV_EthernetStatistics")), _port(port)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<NetworkPort const> const _port;
};

} // namespace ZMV
