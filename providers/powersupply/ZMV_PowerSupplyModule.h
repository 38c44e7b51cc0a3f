#pragma once

#include "PowerSupply.h"

namespace ZMV {

class ZMV_PowerSupplyModule final : public PluggedModule {
public:
    ZMV_PowerSupplyModule(Publisher const& publisher, std::shared_ptr<PowerSupply const> const& supply)
        : PluggedModule(publisher, "ZMV_PowerSupplyModule", supply, 6), _supply(supply) // package type 6: power supply
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<PowerSupply const> const _supply;
};

} // namespace ZMV
