/*
 * Names the class for the package of a whole controller and leaves everything else to
 * ControllerPackage.
 */
#pragma once

#include "ControllerPackage.h"

namespace ZMV {

class ZMV_VZPhysicalPackage final : public ControllerPackage {
public:
    ZMV_VZPhysicalPackage(Publisher const& publisher, Controller const& controller)
        : ControllerPackage(publisher, "ZMV_VZPhysicalPackage", controller)
    {
    }
};

} // namespace ZMV
