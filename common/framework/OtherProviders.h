// Objects that can be the end of an association, although the provider of the association doesn't publish them. Their
// functions create a new path at each call, because the path contains the name of the host, which can change.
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
