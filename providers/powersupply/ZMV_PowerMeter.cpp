/*
 * Connects the output power of a supply to the general PluggedSensor class. The sensor receives a
 * function that shares ownership of the supply and measures at each call. A failed reading gives
 * an empty result, not 0 watts.
 */
#include "ZMV_PowerMeter.h"

namespace ZMV {

namespace {

constexpr uint16_t powerConsumption = 13;

std::optional<PluggedSensor::Measurement> readMeasurement(PowerSupply const& supply)
{
    constexpr uint16_t watts = 7;
    auto const power = supply.readOutputPower();
    return power ? std::optional<PluggedSensor::Measurement>({static_cast<int32_t>(*power), watts}) : std::nullopt;
}

} // namespace

ZMV_PowerMeter::ZMV_PowerMeter(Publisher const& publisher, std::shared_ptr<PowerSupply const> const& supply)
    : PluggedSensor(publisher, "ZMV_PowerMeter", supply, "Power utilization sensor", powerConsumption,
                    [supply] { return readMeasurement(*supply); })
{
}

} // namespace ZMV
