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

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    FcPorts const& _ports;
};

} // namespace ZMV
