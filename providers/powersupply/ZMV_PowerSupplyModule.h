#pragma once

#include "PowerSupplyBay.h"

namespace ZMV {

class ZMV_PowerSupplyModule final : public BayModule {
public:
    ZMV_PowerSupplyModule(Logger const& logger, std::string const& nameSpace, int number,
                          PowerSupplyMRADataObject const& supply)
        : BayModule(logger, nameSpace, "ZMV_PowerSupplyModule", bayOf(number, supply)), _supply(supply)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    PowerSupplyMRADataObject const _supply;
};

} // namespace ZMV
