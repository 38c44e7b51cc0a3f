#pragma once

#include "elements.h"

namespace ZMV {

// The end of the server's SCSI connection to an array system.
class ZMV_VZSCSIProtocolEndpoint final : public ArrayEndpoint {
public:
    ZMV_VZSCSIProtocolEndpoint(Publisher const& publisher, Controller const& controller)
        : ArrayEndpoint(publisher, "ZMV_VZSCSIProtocolEndpoint", controller, controller.serialNumber()),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
