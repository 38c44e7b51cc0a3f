#pragma once

#include "PowerSupply.h"

namespace ZMV {

// The power meter of a power supply. The meter is visible to clients if the power supply is present and a measurement
// has succeeded. The meter is also visible while the status of the power supply is unknown.
class ZMV_PowerMeter final : public PluggedSensor {
public:
    ZMV_PowerMeter(Publisher const& publisher, std::shared_ptr<PowerSupply const> const& supply);

    void manageDynamic(Pass& pass) override
    {
        PluggedSensor::manageDynamic(pass);
        _isSupplyStatusUnknown = _device->getStatus() == PowerSupply::unknown;
    }
    bool visible() const override { return PluggedSensor::visible() || _isSupplyStatusUnknown; }

private:
    bool _isSupplyStatusUnknown = false;
};

} // namespace ZMV
