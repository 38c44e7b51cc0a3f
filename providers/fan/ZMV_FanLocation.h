/*
 * Publishes the location of a fan, using the Fan shared with its other elements.
 */
#pragma once

#include "Fan.h"

namespace ZMV {

class ZMV_FanLocation final : public PluggedLocation {
public:
    ZMV_FanLocation(Publisher const& publisher, std::shared_ptr<Fan const> const& fan)
        : PluggedLocation(publisher, "ZMV_FanLocation", fan, "fan")
    {
    }
};

} // namespace ZMV
