#pragma once

#include "InclusionFilter.h"
#include "PowerSupplyBay.h"

namespace ZMV {

class ZMV_PowerSupply final : public BayDevice, public Includable {
public:
    ZMV_PowerSupply(Logger const& logger, std::string const& nameSpace, int number,
                    PowerSupplyMRADataObject const& supply)
        : BayDevice(logger, nameSpace, "ZMV_PowerSupply", bayOf(number, supply)), _supply(supply)
    {
    }

    bool hasFailed() const override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) override;
    StatusPresentation presentation() const;
    powerSupplyExtendedStatusEnum extendedStatus() const; // live
    void sendAlerts(Change const& change, Pass const& pass) override;

    PowerSupplyMRADataObject const _supply;
};

} // namespace ZMV
