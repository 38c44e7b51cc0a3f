#pragma once

#include "PowerSupplyBay.h"

namespace ZMV {

// Published while the supply is there and tells its output power.
class ZMV_PowerMeter final : public BaySensor {
public:
    ZMV_PowerMeter(Logger const& logger, std::string const& nameSpace, int number,
                   PowerSupplyMRADataObject const& supply);

    bool manageDynamic(Pass const& pass) override;

private:
    std::optional<Reading> read() const override;

    PowerSupplyMRADataObject const _supply;
};

} // namespace ZMV
