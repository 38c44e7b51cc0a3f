#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// All ports of the server, with their status as one.
class ZMV_FCHBAGroupSystemSpecificCollection final : public IdentifiedElement {
public:
    explicit ZMV_FCHBAGroupSystemSpecificCollection(Publisher const& by)
        : IdentifiedElement(by, "ZMV_FCHBAGroupSystemSpecificCollection", "VRT:ZMV_FCHBAGroupSystemSpecificCollection")
    {
    }

    void setFCPorts(FcPorts ports) { _ports = std::move(ports); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    FcPorts _ports;
};

} // namespace ZMV
