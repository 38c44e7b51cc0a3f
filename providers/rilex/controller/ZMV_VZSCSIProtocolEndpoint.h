#pragma once

#include "elements.h"

namespace ZMV {

// The SCSI target through which the server accesses an array system.
class ZMV_VZSCSIProtocolEndpoint final : public ArrayEndpoint {
public:
    ZMV_VZSCSIProtocolEndpoint(Publisher const& publisher, Controller const& controller)
        : ArrayEndpoint(publisher, "ZMV_VZSCSIProtocolEndpoint", controller, controller.getSerialNumber()),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
