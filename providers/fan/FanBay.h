#pragma once

#include "Bay.h"
#include "FanMRA.h"

namespace ZMV {

// What all instances of one fan tell of it.
Bay bayOf(FanMRADataObject const& fan);

// What the fan cools, as "FanType" and as texts tell it.
struct FanPurpose {
    uint16_t fanType;
    char const* text;
};
FanPurpose purposeOf(FanMRADataObject const& fan);

// Read from the hardware at each call.
std::optional<int> speedOf(FanMRADataObject const& fan); // revolutions per minute
std::optional<int> percentSpeedOf(FanMRADataObject const& fan);

} // namespace ZMV
