#pragma once

#include "Pool.h"

namespace ZMV {

// What volumes are made of.
class ZMV_VZStoragePool final : public Pool {
public:
    ZMV_VZStoragePool(Publisher const& by, Controller const& controller)
        : Pool(by, "ZMV_VZStoragePool", controller, onlyArray)
    {
    }
};

} // namespace ZMV
