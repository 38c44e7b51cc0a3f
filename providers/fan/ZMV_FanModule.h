#pragma once

#include "Fan.h"

namespace ZMV {

class ZMV_FanModule final : public PluggedModule {
public:
    ZMV_FanModule(Publisher const& by, std::shared_ptr<Fan const> const& fan)
        : PluggedModule(by, "ZMV_FanModule", fan, 7) // a fan
    {
    }
};

} // namespace ZMV
