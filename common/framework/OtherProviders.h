// Objects that other providers publish, for use as ends of associations. Each call of path() creates a new path,
// because the path contains the name of the host, which can change.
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
