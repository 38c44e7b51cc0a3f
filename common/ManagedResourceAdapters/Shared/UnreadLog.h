#pragma once

#include "BmcSession.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <stop_token>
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

    // Adds what has been logged since the last reading. A log that was cleared, or may have been, begins anew. False
    // when the BMC tells nothing for now: what it told next could be of another log.
    bool addNews(BMC_t& bmc)
    {
        auto const now = _newest ? entryFrom(bmc, _newest->number) : std::nullopt;
        if (_newest && !now && !entryFrom(bmc, whole.last))
            return false;
        if (!now || !isSameEvent(*now, *_newest)) {
            *this = {};
            return true;
        }
        std::erase_if(parts, [&](Part const& part) { return part.first > _newest->number; });
        if (_newest->number < whole.last)
            parts.push_back({_newest->number + 1, whole.last});
        return true;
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

    // Hands each entry that can be read by now to visit(entry), in the log's order. A long log of a slow BMC takes
    // minutes: this is for the background.
    template <class Visit>
    void read(BMC_t& bmc, Visit visit, std::stop_token const& stop = {})
    {
        for (auto const& part : std::exchange(parts, {}))
            readPart(bmc, part, visit, stop);
    }

private:
    // Its severity, count and time of update may have changed.
    static bool isSameEvent(ZEL_entry_t const& now, ZEL_entry_t const& before)
    {
        return now.number == before.number && now.creationTime == before.creationTime &&
               now.eventClass == before.eventClass && now.eventCode == before.eventCode &&
               std::ranges::equal(now.data, before.data);
    }

    template <class Visit>
    void readPart(BMC_t& bmc, Part part, Visit visit, std::stop_token const& stop)
    {
        while (!stop.stop_requested()) {
            auto entry = entryFrom(bmc, part.first);
            if (!entry)
                entry = entryBehind(bmc, part);
            if (!entry || entry->number < part.first || entry->number > part.last)
                return;
            if (!_newest || entry->number >= _newest->number)
                _newest = entry;
            visit(*entry);
            if (entry->number == part.last)
                return;
            part.first = entry->number + 1;
        }
        parts.push_back(part);
    }

    // What the BMC tells behind the numbers that fail at the begin of a part, which are still to be read; nothing when
    // the whole part fails. The numbers before a damaged entry fail like its own. The steps grow with the gap, so that
    // few numbers are asked for and no entry is missed between damaged ones close by.
    std::optional<ZEL_entry_t> entryBehind(BMC_t& bmc, Part const& part)
    {
        std::optional<ZEL_entry_t> next;
        auto failed = part.first;
        auto last = part.last; // of those that may fail
        bool const answers = failed < last && entryFrom(bmc, whole.last);
        while (answers && failed < last) {
            auto const number = failed + 1 + std::min((last - failed - 1) / 2, (failed - part.first) / 8);
            if (auto const entry = entryFrom(bmc, number)) {
                next = entry;
                last = number - 1;
            } else {
                failed = number;
            }
        }
        parts.push_back({part.first, last});
        return next;
    }

    // The first entry from a number on, or -1 as its number when there is none; nothing when the BMC doesn't tell it
    // twice in a row: it may be busy for a moment.
    std::optional<ZEL_entry_t> entryFrom(BMC_t& bmc, int32_t number)
    {
        for (int attempt = 0; attempt < 2; ++attempt) {
            ZEL_entry_t entry = {};
            entry.number = number;
            if (int const result = ZMV::readLogEntry(bmc, entry)) {
                error = result;
                continue;
            }
            if (entry.number < number) // some tell the newest one
                entry.number = -1;
            return entry;
        }
        return std::nullopt;
    }

    std::optional<ZEL_entry_t> _newest; // of those that could be read
};
