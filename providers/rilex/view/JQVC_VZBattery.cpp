/*
 * Publishes the state of a controller's battery by translating the single status that the
 * controller reports into a health state and a charge state.
 */
#include "JQVC_VZBattery.h"

namespace ZMV {

namespace {

struct BatteryProperties {
    uint16_t healthState;
    uint16_t batteryStatus;
};

// One status yields both values, so they can't contradict each other. A failed battery, for
// example, gives majorFailure and a charge of 2, since a failure says nothing about the charge.
BatteryProperties getBatteryProperties(batteryStatusEnum status)
{
    constexpr uint16_t unknownCharge = 2, fullyCharged = 3, partiallyCharged = 11;
    switch (status) {
    case batteryStatusEnum::ok: return {health::ok, fullyCharged};
    case batteryStatusEnum::failed: return {health::majorFailure, unknownCharge};
    case batteryStatusEnum::notFullyCharged: return {health::degraded, partiallyCharged};
    default: return {health::unknown, unknownCharge};
    }
}

} // namespace

void JQVC_VZBattery::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    // A status that can't be read is treated as unknown and reaches the default case above.
    auto const status = getValue(_controller.hardware.getVZData(), &RilexControllerData::getBatteryStatus);
    auto const [healthState, batteryStatus] = getBatteryProperties(status.value_or(batteryStatusEnum::unknown));
    instance.addProperty("ElementName", deviceId());
    instance.addProperty("HealthState", healthState);
    instance.addProperty("BatteryStatus", batteryStatus);
}

} // namespace ZMV
