#pragma once

#include "elements.h"

namespace ZMV {

// A port of a controller, as SCSI sees it.
class ZMV_VZISASSCSIProtocolEndpoint final : public ArrayEndpoint {
public:
    ZMV_VZISASSCSIProtocolEndpoint(Publisher const& publisher, Controller const& controller, std::string const& port)
        : ArrayEndpoint(publisher, "ZMV_VZISASSCSIProtocolEndpoint", controller, controller.portId(port)), _port(port)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        addSameValue(instance, {"ElementName", "Caption"}, "Protocol Endpoint for Port:" + _port);
        addSCSIEndpoint(instance, SCSIRole::initiator);
    }

    std::string const _port;
};

} // namespace ZMV
