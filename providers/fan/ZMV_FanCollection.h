#pragma once

#include "BayCollection.h"

namespace ZMV {

class ZMV_FanCollection final : public BayCollection {
public:
    ZMV_FanCollection(Logger const& logger, std::string const& nameSpace)
        : BayCollection(logger, nameSpace, "ZMV_FanCollection",
                        {.device = "fan",
                         .caption = "Cooling Collection",
                         .description = "This is a collection of all devices including fans that provide cooling. ",
                         .ok = "Fans are operating properly",
                         .degraded = "Fans are degraded",
                         .failed = "Fans have failed"})
    {
    }
};

} // namespace ZMV
