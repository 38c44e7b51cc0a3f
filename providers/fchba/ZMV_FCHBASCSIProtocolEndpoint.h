#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// Represents a port as the initiator of SCSI commands.
class ZMV_FCHBASCSIProtocolEndpoint final : public EndpointElement {
public:
    ZMV_FCHBASCSIProtocolEndpoint(Publisher const& publisher, std::shared_ptr<FcPort const> const& port)
        : EndpointElement(publisher, "ZMV_FCHBASCSIProtocolEndpoint", port->wwn), _port(port)
    {
    }

private:
    SystemName getSystemName() const override { return {fcSystemClassName, _port->getId()}; }
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcPort const> const _port;
};

} // namespace ZMV
