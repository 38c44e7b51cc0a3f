#pragma once

#include "PowerSupply.h"

namespace ZMV {

class ZMV_PowerSupplyLocation final : public PluggedLocation {
public:
    ZMV_PowerSupplyLocation(Publisher const& publisher, std::shared_ptr<PowerSupply const> const& supply)
        : PluggedLocation(publisher, "ZMV_PowerSupplyLocation", supply, "power supply")
    {
    }
};

} // namespace ZMV
