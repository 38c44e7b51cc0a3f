#pragma once

#include "orbmc.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

// What is still to be read of the hardware event log: at first all of it. An entry that can't be read hides none behind
// it, and is asked for again by the next reading.
struct UnreadLog {
    struct Part {
        int32_t first;
        int32_t last;
        bool operator==(Part const&) const = default;
    };
    static constexpr Part whole = {0, std::numeric_limits<int32_t>::max()};

    std::vector<Part> parts = {whole}; // in the log's order
    int error = 0;                     // why the last of them couldn't be read

    bool isEmpty() const { return parts.empty(); }
    bool isWhole() const { return parts == std::vector{whole}; }
    // The BMC doesn't even tell where the log ends.
    bool isLost() const { return !isEmpty() && parts.back().last == whole.last; }
    bool contains(int32_t number) const
    {
        return std::ranges::any_of(parts,
                                   [&](Part const& part) { return number >= part.first && number <= part.last; });
    }

    // Adds what has been logged since the last reading. A log that was cleared, or may have been, begins anew.
    void addNews(BMC_t& bmc)
    {
        if (!_newest || !isStillThere(bmc, *_newest))
            *this = {};
        else if (!isLost())
            parts.push_back({_end, whole.last});
    }

    // The next reading hands out the entry once more.
    void readAgain(int32_t number)
    {
        parts.insert(std::ranges::upper_bound(parts, number, {}, &Part::first), {number, number});
    }

    // Whether something of its last part can be read by now, perhaps behind a damaged entry.
    bool isReadable(BMC_t& bmc)
    {
        return !isEmpty() && (entryFrom(bmc, parts.back().first) || entryFrom(bmc, parts.back().last));
    }

    // Hands each entry that can be read by now to visit(entry), in the log's order.
    template <class Visit>
    void read(BMC_t& bmc, Visit visit)
    {
        for (auto const& part : std::exchange(parts, {}))
            readPart(bmc, part, visit);
    }

private:
    // Its severity, count and time of update may have changed.
    bool isStillThere(BMC_t& bmc, ZEL_entry_t const& entry)
    {
        auto const now = entryFrom(bmc, entry.number);
        return now && now->number == entry.number && now->creationTime == entry.creationTime &&
               now->eventClass == entry.eventClass && now->eventCode == entry.eventCode &&
               std::ranges::equal(now->data, entry.data);
    }

    template <class Visit>
    void readPart(BMC_t& bmc, Part const& part, Visit visit)
    {
        std::optional next = part.first;
        while (next) {
            auto const first = *next;
            _end = std::max(_end, first);
            if (auto const entry = entryFrom(bmc, first)) {
                // A number before the wanted one is the mark of the end.
                if (entry->number < first || entry->number > part.last)
                    return;
                if (!_newest || entry->number >= _newest->number)
                    _newest = entry;
                visit(*entry);
                next = entry->number < part.last ? std::optional(entry->number + 1) : std::nullopt;
            } else {
                next = readableBehind(bmc, {first, part.last});
                parts.push_back({first, next ? *next - 1 : part.last});
            }
        }
    }

    // The next number from which the BMC tells an entry, or that there is none, in a part whose first number fails. The
    // numbers before a damaged entry fail like its own. The steps grow with the gap, so that few numbers are asked for
    // and no entry is missed between damaged ones close by.
    std::optional<int32_t> readableBehind(BMC_t& bmc, Part const& part)
    {
        auto [failed, readable] = part;
        if (failed == readable || !entryFrom(bmc, readable))
            return std::nullopt;
        while (readable - failed > 1) {
            auto const number = failed + std::min((readable - failed) / 2, 1 + (failed - part.first) / 8);
            (entryFrom(bmc, number) ? readable : failed) = number;
        }
        return readable;
    }

    // The first entry from a number on; nothing when the BMC doesn't tell it.
    std::optional<ZEL_entry_t> entryFrom(BMC_t& bmc, int32_t number)
    {
        ZEL_entry_t entry = {};
        entry.number = number;
        if (int const result = BMC_ZEL_get_entry(&bmc, &entry, 0)) {
            error = result;
            return std::nullopt;
        }
        return entry;
    }

    int32_t _end = 0;                   // the number that the next new entry has at least
    std::optional<ZEL_entry_t> _newest; // of those that could be read
};
