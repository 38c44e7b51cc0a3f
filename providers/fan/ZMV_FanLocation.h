#pragma once

#include "Fan.h"

namespace ZMV {

class ZMV_FanLocation final : public PluggedLocation {
public:
    ZMV_FanLocation(Publisher const& by, std::shared_ptr<Fan const> const& fan)
        : PluggedLocation(by, "ZMV_FanLocation", fan, "fan")
    {
    }
};

} // namespace ZMV
