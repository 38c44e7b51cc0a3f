#pragma once

#include "Pool.h"

namespace ZMV {

// What a controller has before anything is made of it.
class ZMV_VZPrimordialPool final : public Pool {
public:
    ZMV_VZPrimordialPool(Publisher const& publisher, Controller const& controller)
        : Pool(publisher, "ZMV_VZPrimordialPool", controller, "")
    {
    }
};

} // namespace ZMV
