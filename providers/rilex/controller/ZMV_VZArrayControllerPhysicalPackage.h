/*
 * Gives the shared package properties a CIM class name of their own, for the package associated
 * with the array controller.
 */
#pragma once

#include "ControllerPackage.h"

namespace ZMV {

class ZMV_VZArrayControllerPhysicalPackage final : public ControllerPackage {
public:
    ZMV_VZArrayControllerPhysicalPackage(Publisher const& publisher, Controller const& controller)
        : ControllerPackage(publisher, "ZMV_VZArrayControllerPhysicalPackage", controller)
    {
    }
};

} // namespace ZMV
