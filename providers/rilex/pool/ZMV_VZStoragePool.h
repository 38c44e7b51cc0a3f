#pragma once

#include "Pool.h"

namespace ZMV {

// What volumes are made of.
class ZMV_VZStoragePool final : public Pool {
public:
    ZMV_VZStoragePool(Publisher const& publisher, Controller const& controller)
        : Pool(publisher, "ZMV_VZStoragePool", controller, onlyArray)
    {
    }
};

} // namespace ZMV
