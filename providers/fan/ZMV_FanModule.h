/*
 * Publishes the physical part of a fan, which associations link to its slot and location.
 */
#pragma once

#include "Fan.h"

namespace ZMV {

class ZMV_FanModule final : public PluggedModule {
public:
    ZMV_FanModule(Publisher const& publisher, std::shared_ptr<Fan const> const& fan)
        : PluggedModule(publisher, "ZMV_FanModule", fan, 7) // package type 7: fan
    {
    }
};

} // namespace ZMV
