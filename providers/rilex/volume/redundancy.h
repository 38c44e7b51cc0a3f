#pragma once

#include "RilexLogicalDisk.h"

#include <optional>

namespace ZMV {

struct Redundancy {
    uint16_t data;    // copies
    uint16_t package; // drives that may fail
};

// What a RAID level offers, as far as it is known.
std::optional<Redundancy> redundancyOf(RilexLogicalToleranceEnum tolerance);

} // namespace ZMV
