#pragma once

#include "ZMV_EthernetPort.h"

namespace ZMV {

// Publishes the group of all Ethernet ports. The status of the group is the worst status of its ports. Clients can
// exclude ports from this status.
class ZMV_EthernetCollection final : public IdentifiedElement {
public:
    ZMV_EthernetCollection(Publisher const& publisher, std::vector<ZMV_EthernetPort*> const& ports)
        : IdentifiedElement(publisher, "ZMV_EthernetCollection", "VRT:ZMV_EthernetCollection-1"), _ports(ports)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    operationalStatus getWorstStatus() const;

    std::vector<ZMV_EthernetPort*> const _ports;
};

} // namespace ZMV
