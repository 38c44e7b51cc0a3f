/*
 * Maps a RAID level to its data copies and tolerated drive failures, for example raid5 to {1, 1}
 * and raid6 to {1, 2}.
 */
#include "redundancy.h"

namespace ZMV {

std::optional<Redundancy> getRedundancy(RilexLogicalToleranceEnum tolerance)
{
    using enum RilexLogicalToleranceEnum;
    switch (tolerance) {
    case raid0: return {{1, 0}};
    case raid1:
    case raid10:
    case raid51:
    case raid1Triple:
    case raid10Triple: return {{2, 1}};
    case raid4:
    case raid5: return {{1, 1}};
    case raid6:
    case raid50:
    case raid60: return {{1, 2}};
    default: return std::nullopt;
    }
}

} // namespace ZMV
