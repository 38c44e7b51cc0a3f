#pragma once

#include "FanMRA.h"
#include "PluggedDevice.h"

namespace ZMV {

// One fan, as all of its instances see it.
class Fan final : public PluggedDevice {
public:
    explicit Fan(FanMRADataObject const& data);

    uint16_t fanType() const; // of CIM
    bool coolsProcessor() const;

    // Read from the hardware at each call.
    std::optional<int> speed() const; // revolutions per minute
    std::optional<int> percentSpeed() const;

    FanMRADataObject const data;
};

} // namespace ZMV
