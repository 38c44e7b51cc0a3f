/*
 * Publishes the initiator endpoint of one SAS port, named after the port and identified by the
 * controller's ID for it.
 */
#pragma once

#include "elements.h"

namespace ZMV {

// The SCSI initiator at a SAS port of a controller.
class ZMV_VZISASSCSIProtocolEndpoint final : public ArrayEndpoint {
public:
    ZMV_VZISASSCSIProtocolEndpoint(Publisher const& publisher, Controller const& controller, std::string const& port)
        : ArrayEndpoint(publisher, "ZMV_VZISASSCSIProtocolEndpoint", controller, controller.makePortId(port)),
          _port(port)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        addSameValue(instance, {"ElementName", "Caption"}, "Protocol Endpoint for Port:" + _port);
        addSCSIEndpointProperties(instance, SCSIRole::initiator);
    }

    // A copy, because publishSASPorts() passes a name from a list that it discards after its loop.
    std::string const _port;
};

} // namespace ZMV
