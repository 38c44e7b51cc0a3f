#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// All ports of the server, with their status as one.
class ZMV_FCHBAGroupSystemSpecificCollection final : public IdentifiedElement {
public:
    using Adapters = std::vector<std::shared_ptr<FcHbaAdapter>>;

    ZMV_FCHBAGroupSystemSpecificCollection(Publisher const& publisher, FcPorts const& ports, Adapters const& adapters)
        : IdentifiedElement(publisher, "ZMV_FCHBAGroupSystemSpecificCollection",
                            "VRT:ZMV_FCHBAGroupSystemSpecificCollection"),
          _ports(ports),
          _adapters(adapters)
    {
    }

    // Not when there turn out to be no adapters.
    bool visible() const override { return !_ports.complete || !_adapters.empty(); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    FcPorts const& _ports;
    Adapters const& _adapters;
};

} // namespace ZMV
