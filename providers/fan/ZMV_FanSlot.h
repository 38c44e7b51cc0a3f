/*
 * Publishes the slot of a fan, which clients see even without the fan.
 */
#pragma once

#include "Fan.h"

namespace ZMV {

class ZMV_FanSlot final : public Bay {
public:
    ZMV_FanSlot(Publisher const& publisher, std::shared_ptr<Fan const> const& fan)
        : Bay(publisher, "ZMV_FanSlot", fan, "Fan slot is operating properly")
    {
    }
};

} // namespace ZMV
