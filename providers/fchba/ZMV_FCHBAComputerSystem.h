#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// The server's Fibre Channel side as a system of its own.
class ZMV_FCHBAComputerSystem final : public NamedElement {
public:
    explicit ZMV_FCHBAComputerSystem(Publisher const& by)
        : ZMV_FCHBAComputerSystem(by, ZMVUtil::getSystemUUID(by.logger))
    {
    }

    void setFCPorts(FcPorts ports) { _ports = std::move(ports); }

private:
    ZMV_FCHBAComputerSystem(Publisher const& by, std::string const& uuid)
        : NamedElement(by, fcSystemClass, uuid), _uuid(uuid)
    {
    }

    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::string const _uuid;
    FcPorts _ports;
};

} // namespace ZMV
