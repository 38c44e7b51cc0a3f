#pragma once

#include "RilexLogicalDisk.h"

#include <optional>

namespace ZMV {

// Values of the CIM properties "DataRedundancy" and "PackageRedundancy".
struct Redundancy {
    uint16_t data;    // number of copies of the data
    uint16_t package; // number of drives that can fail without loss of data
};

// Returns the redundancy of a RAID level, or std::nullopt if the level is unknown or has no defined redundancy. For
// RAID levels with three copies of the data, the result is the same as for two copies.
std::optional<Redundancy> getRedundancy(RilexLogicalToleranceEnum tolerance);

} // namespace ZMV
