#pragma once

#include "orbmc.h"

#include <cstdint>
#include <limits>
#include <optional>

// Hands each entry of the hardware event log from the given number on to visit(entry), in the log's order. The number
// at which the log can't be read on, nothing when its end was reached.
template <class Visit>
std::optional<int32_t> walkEventLog(BMC_t& bmc, int32_t wanted, Visit visit)
{
    while (true) {
        ZEL_entry_t entry = {};
        entry.number = wanted;
        if (BMC_ZEL_get_entry(&bmc, &entry, 0))
            return wanted;
        // -1 is the log's end; any other earlier entry would keep the walk running for ever.
        if (entry.number < wanted)
            return std::nullopt;
        visit(entry);
        if (entry.number == std::numeric_limits<int32_t>::max())
            return std::nullopt;
        wanted = entry.number + 1;
    }
}
