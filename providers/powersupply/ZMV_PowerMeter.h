#pragma once

#include "PowerSupply.h"

namespace ZMV {

// The power meter of a power supply. Clients can see the meter while the power supply is present, but only after the
// first successful measurement. Exception: while the status of the power supply is unknown, the meter is always
// visible.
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
    bool _isSupplyStatusUnknown = false; // updated in each pass
};

} // namespace ZMV
