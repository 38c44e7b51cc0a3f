#pragma once

#include "PowerSupplyBay.h"

namespace ZMV {

class ZMV_PowerSupplySlot final : public BaySlot {
public:
    ZMV_PowerSupplySlot(Logger const& logger, std::string const& nameSpace, int number,
                        PowerSupplyMRADataObject const& supply)
        : BaySlot(logger, nameSpace, "ZMV_PowerSupplySlot", bayOf(number, supply),
                  "Power supply slot is operating properly")
    {
    }

private:
    std::string label() const override { return _bay.position(); }
};

} // namespace ZMV
