#pragma once

#include "ControllerPackage.h"

namespace ZMV {

class ZMV_VZArrayControllerPhysicalPackage final : public ControllerPackage {
public:
    ZMV_VZArrayControllerPhysicalPackage(Publisher const& by, Controller const& controller)
        : ControllerPackage(by, "ZMV_VZArrayControllerPhysicalPackage", controller)
    {
    }
};

} // namespace ZMV
