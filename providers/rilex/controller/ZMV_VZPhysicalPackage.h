#pragma once

#include "ControllerPackage.h"

namespace ZMV {

class ZMV_VZPhysicalPackage final : public ControllerPackage {
public:
    ZMV_VZPhysicalPackage(Publisher const& by, Controller const& controller)
        : ControllerPackage(by, "ZMV_VZPhysicalPackage", controller)
    {
    }
};

} // namespace ZMV
