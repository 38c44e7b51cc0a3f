#pragma once

#include "PowerSupply.h"

namespace ZMV {

// Published while the supply is there, once it has told its output power or can't tell even its status.
class ZMV_PowerMeter final : public PluggedSensor {
public:
    ZMV_PowerMeter(Publisher const& by, std::shared_ptr<PowerSupply const> const& supply);

    void manageDynamic(Pass const&) override
    {
        _measures = _measures || _device->status() == PowerSupply::unknown || _read();
    }
};

} // namespace ZMV
