#pragma once

#include "PowerSupply.h"

namespace ZMV {

class ZMV_PowerSupplySlot final : public Bay {
public:
    ZMV_PowerSupplySlot(Publisher const& publisher, std::shared_ptr<PowerSupply const> const& supply)
        : Bay(publisher, "ZMV_PowerSupplySlot", supply, "Power supply slot is operating properly")
    {
    }

private:
    std::string getLabel() const override { return _device->getPosition(); }
};

} // namespace ZMV
