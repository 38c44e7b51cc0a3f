#pragma once

#include "Bay.h"
#include "PowerSupplyMRA.h"

namespace ZMV {

// What all instances of one supply tell of it. The first supply that the adapter delivers has the number 1.
Bay bayOf(int number, PowerSupplyMRADataObject const& supply);

// What the supply feeds, as "PowerSupplyType" and as texts tell it.
struct PowerSupplyPurpose {
    uint16_t powerSupplyType;
    char const* text;
};
PowerSupplyPurpose purposeOf(PowerSupplyMRADataObject const& supply);

} // namespace ZMV
