// Objects of other providers to which everybody's associations lead. Their paths are made at each call, so they follow
// the host's name.
#pragma once

#include "ZMVUtil.h"
#include "pcidev.h"

namespace ZMV {

struct ComputerSystem {
    CmpiCpp::CmpiObjectPath path() const { return ZMVUtil::getComputerSystemPath(); }
};

struct Chassis {
    CmpiCpp::CmpiObjectPath path() const { return ZMVUtil::getChassisPath(); }
};

struct PCIDevice : pcidev_t {
    CmpiCpp::CmpiObjectPath path() const { return ZMVUtil::getPCIDevicePath(segment, bus, device, function); }
};

} // namespace ZMV
