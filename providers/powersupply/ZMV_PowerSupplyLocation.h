#pragma once

#include "PowerSupplyBay.h"

namespace ZMV {

class ZMV_PowerSupplyLocation final : public BayLocation {
public:
    ZMV_PowerSupplyLocation(Logger const& logger, std::string const& nameSpace, int number,
                            PowerSupplyMRADataObject const& supply)
        : BayLocation(logger, nameSpace, "ZMV_PowerSupplyLocation", bayOf(number, supply), "power supply",
                      Begin::withName)
    {
    }
};

} // namespace ZMV
