#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// Represents all Fibre Channel adapters of the server as one system.
class ZMV_FCHBAComputerSystem final : public NamedElement {
public:
    ZMV_FCHBAComputerSystem(Publisher const& publisher, FcPorts const& ports)
        : NamedElement(publisher, fcSystemClassName, ZMVUtil::getSystemUUID(publisher.logger)), _ports(ports)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    FcPorts const& _ports;
};

} // namespace ZMV
