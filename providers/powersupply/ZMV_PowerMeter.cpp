#include "ZMV_PowerMeter.h"

namespace ZMV {

namespace {

constexpr uint16_t powerConsumption = 13;

} // namespace

ZMV_PowerMeter::ZMV_PowerMeter(Logger const& logger, std::string const& nameSpace, int number,
                               PowerSupplyMRADataObject const& supply)
    : BaySensor(logger, nameSpace, "ZMV_PowerMeter", bayOf(number, supply), "Power utilization sensor",
                powerConsumption),
      _supply(supply)
{
}

bool ZMV_PowerMeter::manageDynamic(Pass const&)
{
    logger().info("manageDynamic()");
    auto const status = _bay.readStatus();
    return !status || (*status != _bay.absent && read());
}

std::optional<BaySensor::Reading> ZMV_PowerMeter::read() const
{
    constexpr uint16_t watts = 7;
    auto const power = valueOf(_supply, &PowerSupplyMRADataObject::getPowerSupplyTotalOutputPower);
    return power ? std::optional<Reading>({static_cast<int32_t>(*power), watts}) : std::nullopt;
}

} // namespace ZMV
