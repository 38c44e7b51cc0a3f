#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// Represents all Fibre Channel ports of the server. The status of the collection is the worst status of any port.
class ZMV_FCHBAGroupSystemSpecificCollection final : public IdentifiedElement {
public:
    using Adapters = std::vector<std::shared_ptr<FcAdapter>>;

    ZMV_FCHBAGroupSystemSpecificCollection(Publisher const& publisher, FcPorts const& ports, Adapters const& adapters)
        : IdentifiedElement(publisher, "ZMV_FCHBAGroupSystemSpecificCollection",
                            "VRT:ZMV_FCHBAGroupSystemSpecificCollection"),
          _ports(ports),
          _adapters(adapters)
    {
    }

    // Returns true if the server has Fibre Channel adapters. Also returns true if the search for adapters has failed,
    // because the server may have adapters in this case.
    bool visible() const override { return !_ports.isComplete || !_adapters.empty(); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    FcPorts const& _ports;
    Adapters const& _adapters;
};

} // namespace ZMV
