#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// Represents all Fibre Channel adapters of the server as one system.
class ZMV_FCHBAComputerSystem final : public NamedElement {
public:
    ZMV_FCHBAComputerSystem(Publisher const& publisher, FcPorts const& ports)
        : ZMV_FCHBAComputerSystem(publisher, ports, ZMVUtil::getSystemUUID(publisher.logger))
    {
    }

private:
    ZMV_FCHBAComputerSystem(Publisher const& publisher, FcPorts const& ports, std::string const& uuid)
        : NamedElement(publisher, fcSystemClassName, uuid), _uuid(uuid), _ports(ports)
    {
    }

    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::string const _uuid;
    FcPorts const& _ports;
};

} // namespace ZMV
