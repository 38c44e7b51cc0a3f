#pragma once

#include "PowerSupply.h"

namespace ZMV {

// Also published while the supply doesn't even tell its status, as the last pass has seen it.
class ZMV_PowerMeter final : public PluggedSensor {
public:
    ZMV_PowerMeter(Publisher const& publisher, std::shared_ptr<PowerSupply const> const& supply);

    void manageDynamic(Pass& pass) override
    {
        PluggedSensor::manageDynamic(pass);
        _isSilent = _device->status() == PowerSupply::unknown;
    }
    bool visible() const override { return PluggedSensor::visible() || _isSilent; }

private:
    bool _isSilent = false;
};

} // namespace ZMV
