#pragma once

#include "Element.h"
#include "FcAdapter.h"

namespace ZMV {

// Represents a port as a SCSI controller.
class ZMV_FCHBASCSIProtocolController final : public DeviceElement {
public:
    ZMV_FCHBASCSIProtocolController(Publisher const& publisher, std::shared_ptr<FcPort const> const& port)
        : DeviceElement(publisher, "ZMV_FCHBASCSIProtocolController", port->wwn), _port(port)
    {
    }

private:
    SystemName getSystemName() const override { return {fcSystemClassName, ZMVUtil::getHostName()}; }
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<FcPort const> const _port;
};

} // namespace ZMV
