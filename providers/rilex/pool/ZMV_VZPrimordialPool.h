#pragma once

#include "Pool.h"

namespace ZMV {

// What a controller has before anything is made of it.
class ZMV_VZPrimordialPool final : public Pool {
public:
    ZMV_VZPrimordialPool(Publisher const& by, Controller const& controller)
        : Pool(by, "ZMV_VZPrimordialPool", controller, "")
    {
    }
};

} // namespace ZMV
