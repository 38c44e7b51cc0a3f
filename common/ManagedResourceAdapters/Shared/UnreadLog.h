#pragma once

#include "orbmc.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

// What is still to be read of the hardware event log: at first all of it. A single entry that can't be read is stepped
// over and asked for again by itself; two in a row are a lost BMC.
struct UnreadLog {
    std::vector<int32_t> entries;    // that were stepped over
    std::optional<int32_t> rest = 0; // all from this number on
    int error = 0;                   // why the last of them couldn't be read

    bool isEmpty() const { return entries.empty() && !rest; }
    bool contains(int32_t number) const { return std::ranges::count(entries, number) || (rest && number >= *rest); }

    // Hands each entry that can be read by now to visit(entry): the rest in the log's order, then what was left out.
    template <class Visit>
    void read(BMC_t& bmc, Visit visit)
    {
        while (rest) {
            auto const wanted = *rest;
            auto entry = entryFrom(bmc, wanted);
            if (!entry && wanted < last) {
                entry = entryFrom(bmc, wanted + 1);
                if (entry)
                    entries.push_back(wanted);
            }
            if (!entry)
                return;
            if (entry->number == none) {
                rest.reset();
                break;
            }
            visit(*entry);
            rest = entry->number < last ? std::optional(entry->number + 1) : std::nullopt;
        }
        std::erase_if(entries, [&](int32_t number) {
            auto const entry = entryFrom(bmc, number);
            if (entry && entry->number == number)
                visit(*entry);
            return entry.has_value();
        });
    }

private:
    static constexpr int32_t none = -1;
    static constexpr int32_t last = std::numeric_limits<int32_t>::max();

    // The first entry from a number on; nothing when the BMC doesn't tell it.
    std::optional<ZEL_entry_t> entryFrom(BMC_t& bmc, int32_t number)
    {
        ZEL_entry_t entry = {};
        entry.number = number;
        if (int const result = BMC_ZEL_get_entry(&bmc, &entry, 0)) {
            error = result;
            return std::nullopt;
        }
        if (entry.number < number) // another one than the mark of the end would keep the walk running for ever
            entry.number = none;
        return entry;
    }
};
