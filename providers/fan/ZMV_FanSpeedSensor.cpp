/*
 * Publishes a fan's speed as a sensor reading, in whichever unit the fan reports.
 */
#include "ZMV_FanSpeedSensor.h"

namespace ZMV {

namespace {

// Revolutions per minute take precedence. A fan that only reports 45 percent gives {45, 65}, and
// one without a known speed gives no measurement.
std::optional<PluggedSensor::Measurement> readMeasurement(Fan const& fan)
{
    constexpr uint16_t revolutionsPerMinute = 19, percentage = 65;
    if (auto const speed = fan.readSpeedInRpm())
        return {{*speed, revolutionsPerMinute}};
    if (auto const percent = fan.readSpeedInPercent())
        return {{*percent, percentage}};
    return std::nullopt;
}

constexpr uint16_t tachometer = 5;

} // namespace

// The lambda shares ownership of the fan, so the fan exists as long as the function does.
ZMV_FanSpeedSensor::ZMV_FanSpeedSensor(Publisher const& publisher, std::shared_ptr<Fan const> const& fan)
    : PluggedSensor(publisher, "ZMV_FanSpeedSensor", fan, "Fan speed sensor", tachometer,
                    [fan] { return readMeasurement(*fan); })
{
}

std::string ZMV_FanSpeedSensor::getDescription() const
{
    return _device->attributes.name + " detects fan speed. Located at " + _device->getPosition();
}

} // namespace ZMV
