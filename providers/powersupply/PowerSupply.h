#pragma once

#include "PluggedDevice.h"
#include "PowerSupplyMRA.h"

namespace ZMV {

// One power supply, as all of its instances see it.
class PowerSupply final : public PluggedDevice {
public:
    // Besides those that it shares with fans.
    enum Status : int {
        inputLost = static_cast<int>(powerSupplyStatusEnum::inputLost),
        predictiveFailure = static_cast<int>(powerSupplyStatusEnum::predictiveFailure),
        absent = static_cast<int>(powerSupplyStatusEnum::notPresent),
    };

    // The first supply that the adapter delivers has the number 1.
    PowerSupply(int number, PowerSupplyMRADataObject const& data);

    uint16_t powerSupplyType() const; // of CIM

    // Read from the hardware at each call.
    std::optional<uint32_t> outputPower() const; // watts
    powerSupplyExtendedStatusEnum extendedStatus() const;

    PowerSupplyMRADataObject const data;
};

} // namespace ZMV
