#pragma once

#include "orbmc.h"

#include <cstdint>
#include <limits>

// Hands each entry of the hardware event log to visit(entry), in the log's order. Answers 0 at the log's end, else the
// code of the read that failed.
template <class Visit>
int walkEventLog(BMC_t& bmc, Visit visit)
{
    for (int32_t wanted = 0;;) {
        ZEL_entry_t entry = {};
        entry.number = wanted;
        if (auto const code = BMC_ZEL_get_entry(&bmc, &entry, 0))
            return code;
        // -1 is the log's end; any other earlier entry would keep the walk running for ever.
        if (entry.number < wanted)
            return 0;
        visit(entry);
        if (entry.number == std::numeric_limits<int32_t>::max())
            return 0;
        wanted = entry.number + 1;
    }
}
