#pragma once

#include "Pool.h"

namespace ZMV {

// The pool of all storage space that a controller has. ZMV_VZStoragePool is allocated from this pool.
class ZMV_VZPrimordialPool final : public Pool {
public:
    ZMV_VZPrimordialPool(Publisher const& publisher, Controller const& controller)
        : Pool(publisher, "ZMV_VZPrimordialPool", controller, "")
    {
    }
};

} // namespace ZMV
