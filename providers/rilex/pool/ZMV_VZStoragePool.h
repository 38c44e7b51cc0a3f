#pragma once

#include "Pool.h"

namespace ZMV {

// The pool from which a controller makes its volumes.
class ZMV_VZStoragePool final : public Pool {
public:
    ZMV_VZStoragePool(Publisher const& publisher, Controller const& controller)
        : Pool(publisher, "ZMV_VZStoragePool", controller, onlyArrayName)
    {
    }
};

} // namespace ZMV
