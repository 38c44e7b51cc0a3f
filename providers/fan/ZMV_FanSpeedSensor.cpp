#include "ZMV_FanSpeedSensor.h"

namespace ZMV {

namespace {

constexpr uint16_t tachometer = 5;
constexpr uint16_t revolutionsPerMinute = 19, percentage = 65;

} // namespace

ZMV_FanSpeedSensor::ZMV_FanSpeedSensor(Logger const& logger, std::string const& nameSpace, FanMRADataObject const& fan)
    : BaySensor(logger, nameSpace, "ZMV_FanSpeedSensor", bayOf(fan), "Fan speed sensor", tachometer), _fan(fan)
{
}

std::optional<BaySensor::Reading> ZMV_FanSpeedSensor::read() const
{
    if (auto const speed = speedOf(_fan))
        return {{*speed, revolutionsPerMinute}};
    if (auto const percent = percentSpeedOf(_fan))
        return {{*percent, percentage}};
    return std::nullopt;
}

std::string ZMV_FanSpeedSensor::description() const
{
    return _bay.deviceName + " detects fan speed. Located at " + _bay.position();
}

} // namespace ZMV
