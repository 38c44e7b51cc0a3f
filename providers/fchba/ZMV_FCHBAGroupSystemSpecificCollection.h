#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// All ports of the server, with their status as one.
class ZMV_FCHBAGroupSystemSpecificCollection final : public IdentifiedElement {
public:
    ZMV_FCHBAGroupSystemSpecificCollection(Publisher const& by, FcPorts const& ports)
        : IdentifiedElement(by, "ZMV_FCHBAGroupSystemSpecificCollection", "VRT:ZMV_FCHBAGroupSystemSpecificCollection"),
          _ports(ports)
    {
    }

    // Not when there turn out to be none.
    bool visible() const override { return !_ports.complete || !_ports.empty(); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    FcPorts const& _ports;
};

} // namespace ZMV
