#pragma once

#include "FanMRA.h"
#include "PluggedDevice.h"

namespace ZMV {

// A fan of the server. All CIM instances that describe the same fan share one object of this class.
class Fan final : public PluggedDevice {
public:
    explicit Fan(FanMRADataObject const& record);

    uint16_t getCimFanType() const;
    bool isProcessorFan() const;

    // These functions read the current speed from the hardware. A fan reports its speed either in revolutions per
    // minute or as a percentage, so at least one of the functions returns std::nullopt. If the speed is unknown, both
    // do. If the sensor can't be read, readSpeedInRpm() returns the last known speed.
    std::optional<int> readSpeedInRpm() const;
    std::optional<int> readSpeedInPercent() const;

    FanMRADataObject const data;
};

} // namespace ZMV
