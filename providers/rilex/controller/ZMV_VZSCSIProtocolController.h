#pragma once

#include "elements.h"

namespace ZMV {

// The SCSI controller through which the operating system accesses the volumes of an array system.
class ZMV_VZSCSIProtocolController final : public ArrayDevice {
public:
    ZMV_VZSCSIProtocolController(Publisher const& publisher, Controller const& controller)
        : ArrayDevice(publisher, "ZMV_VZSCSIProtocolController", controller, controller.getSerialNumber()),
          _controller(controller)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    Controller const& _controller;
};

} // namespace ZMV
