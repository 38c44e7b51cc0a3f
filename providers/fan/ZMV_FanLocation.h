#pragma once

#include "FanBay.h"

namespace ZMV {

class ZMV_FanLocation final : public BayLocation {
public:
    ZMV_FanLocation(Logger const& logger, std::string const& nameSpace, FanMRADataObject const& fan)
        : BayLocation(logger, nameSpace, "ZMV_FanLocation", bayOf(fan), "fan", Begin::withPosition)
    {
    }
};

} // namespace ZMV
