#pragma once

#include "PowerSupply.h"

namespace ZMV {

// Published while the supply is there and tells its output power.
class ZMV_PowerMeter final : public PluggedSensor {
public:
    ZMV_PowerMeter(Publisher const& by, std::shared_ptr<PowerSupply const> const& supply);

    void manageDynamic(Pass const&) override { _measures = !_device->isReadable() || _read(); }
};

} // namespace ZMV
