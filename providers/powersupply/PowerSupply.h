#pragma once

#include "PluggedDevice.h"
#include "PowerSupplyMRA.h"

namespace ZMV {

// A power supply of the server. All CIM instances that describe the same power supply share one object of this class.
class PowerSupply final : public PluggedDevice {
public:
    // The status codes that are specific to power supplies. PluggedDevice::Status contains the codes shared with fans.
    enum Status : int {
        inputLost = static_cast<int>(powerSupplyStatusEnum::inputLost),
        predictiveFailure = static_cast<int>(powerSupplyStatusEnum::predictiveFailure),
        absent = static_cast<int>(powerSupplyStatusEnum::notPresent),
    };

    // `number` is the position of the record in the list that PowerSupplyMRA provides, starting from 1.
    PowerSupply(int number, PowerSupplyMRADataObject const& record);

    uint16_t getCimPowerSupplyType() const;

    // These functions read the hardware at each call.
    std::optional<uint32_t> readOutputPower() const; // in watts
    powerSupplyExtendedStatusEnum readExtendedStatus() const;

    PowerSupplyMRADataObject const data;
};

} // namespace ZMV
