#pragma once

#include "FanBay.h"

namespace ZMV {

class ZMV_FanSlot final : public BaySlot {
public:
    ZMV_FanSlot(Logger const& logger, std::string const& nameSpace, FanMRADataObject const& fan)
        : BaySlot(logger, nameSpace, "ZMV_FanSlot", bayOf(fan), "Fan slot is operating properly")
    {
    }
};

} // namespace ZMV
