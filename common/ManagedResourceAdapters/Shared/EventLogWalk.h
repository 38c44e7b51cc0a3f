#pragma once

#include "orbmc.h"

#include <cstdint>
#include <limits>

// Hands each entry of the hardware event log to visit(entry), in the log's order, up to one that can't be read. False
// when that is the first one, so that nothing is known of the log.
template <class Visit>
bool walkEventLog(BMC_t& bmc, Visit visit)
{
    for (int32_t wanted = 0;;) {
        ZEL_entry_t entry = {};
        entry.number = wanted;
        if (BMC_ZEL_get_entry(&bmc, &entry, 0))
            return wanted > 0;
        // -1 is the log's end; any other earlier entry would keep the walk running for ever.
        if (entry.number < wanted)
            return true;
        visit(entry);
        if (entry.number == std::numeric_limits<int32_t>::max())
            return true;
        wanted = entry.number + 1;
    }
}
