#pragma once

#include "BmcSession.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <optional>
#include <stop_token>
#include <utility>
#include <vector>

// Keeps track of the entries of the hardware event log that have not been read yet. Initially, all entries are unread.
// If an entry can't be read, read() continues with the entries after it. The next call of read() tries the unreadable
// entry again.
struct UnreadLog {
    // A range of entry numbers that includes both ends.
    struct Range {
        int32_t first;
        int32_t last;
        bool operator==(Range const&) const = default;
    };
    static constexpr Range completeLog = {0, std::numeric_limits<int32_t>::max()};
    // One call of read() reads at most this number of entries. Otherwise, a faulty BMC that returns an entry for every
    // number would fill the memory of the server. Real logs are shorter: they usually contain some hundred to a few
    // thousand entries. In a longer log, the newest entries aren't read until addNewEntriesOrReset() is called.
    static constexpr int maxEntryCount = 16'384;

    std::vector<Range> ranges = {completeLog}; // in ascending order
    int error = 0;                             // result of the last BMC call that failed

    bool isEmpty() const { return ranges.empty(); }
    bool isCompletelyUnread() const { return ranges == std::vector{completeLog}; }
    // Returns true until read() has reached the end of the log or maxEntryCount, and again after
    // addNewEntriesOrReset().
    bool isEndUnknown() const { return !isEmpty() && ranges.back().last == completeLog.last; }
    bool contains(int32_t number) const
    {
        return std::ranges::any_of(ranges,
                                   [&](Range const& range) { return number >= range.first && number <= range.last; });
    }

    // Marks entries that were added to the log after the last call of read() as unread. If the log may have been
    // cleared since then, marks the complete log as unread. Returns false if the BMC doesn't respond to this check. In
    // this case, don't call read(): if the log has been cleared, read() would skip the beginning of the new log.
    bool addNewEntriesOrReset(BMC_t& bmc)
    {
        auto const entryWithSameNumber = _newestRead ? readEntryAtOrAfter(bmc, _newestRead->number) : std::nullopt;
        if (_newestRead && !entryWithSameNumber && !readEntryAtOrAfter(bmc, completeLog.last))
            return false;
        bool const mayBeNewLog = !entryWithSameNumber || !isSameEvent(*entryWithSameNumber, *_newestRead);
        if (mayBeNewLog) {
            *this = {};
            return true;
        }
        std::erase_if(ranges, [&](Range const& range) { return range.first > _newestRead->number; });
        if (_newestRead->number < completeLog.last)
            ranges.push_back({_newestRead->number + 1, completeLog.last});
        return true;
    }

    // Makes the next call of read() visit this entry again.
    void markUnread(int32_t number)
    {
        ranges.insert(std::ranges::upper_bound(ranges, number, {}, &Range::first), {number, number});
    }

    // Returns whether the last unread range can be read now, at least in part. Also returns true if the range contains
    // no entries. Tries the first entry of the range. If this entry can't be read, also tries the last one, because
    // perhaps only the first entry is damaged.
    bool canReadLastUnreadRange(BMC_t& bmc)
    {
        return !isEmpty() &&
               (readEntryAtOrAfter(bmc, ranges.back().first) || readEntryAtOrAfter(bmc, ranges.back().last));
    }

    // Calls visit(entry) for each unread entry that can be read, in the order of the log. Entries that can't be read
    // stay unread. Call this in the background: a slow BMC takes minutes to read a long log.
    template <class Visit>
    void read(BMC_t& bmc, Visit visit, std::stop_token const& stop = {})
    {
        int remainingEntries = maxEntryCount;
        for (auto const& range : std::exchange(ranges, {}))
            if (remainingEntries > 0)
                readRange(bmc, range, visit, stop, remainingEntries);
    }

private:
    // Compares only fields that never change. The BMC may change the severity, the count and the time of the last
    // update of an existing entry.
    static bool isSameEvent(ZEL_entry_t const& a, ZEL_entry_t const& b)
    {
        return a.number == b.number && a.creationTime == b.creationTime && a.eventClass == b.eventClass &&
               a.eventCode == b.eventCode && std::ranges::equal(a.data, b.data);
    }

    template <class Visit>
    void readRange(BMC_t& bmc, Range range, Visit visit, std::stop_token const& stop, int& remainingEntries)
    {
        while (!stop.stop_requested()) {
            auto entry = readEntryAtOrAfter(bmc, range.first);
            if (!entry)
                entry = skipToReadableEntry(bmc, range);
            if (!entry || entry->number < range.first || entry->number > range.last)
                return;
            if (!_newestRead || entry->number >= _newestRead->number)
                _newestRead = entry;
            visit(*entry);
            if (--remainingEntries == 0 || entry->number == range.last)
                return;
            range.first = entry->number + 1;
        }
        ranges.push_back(range);
    }

    // Skips the unreadable entries at the beginning of a range, and returns the next readable entry. This entry may be
    // after the end of the range, or have the number -1 (see readEntryAtOrAfter()). Returns std::nullopt if no entry
    // can be read. The skipped entries stay unread, so that the next call of read() tries them again.
    //
    // Not all entry numbers are used. For an unused number, the BMC reads the next entry. If this entry is damaged,
    // reading fails for all unused numbers before it, so there may be a long gap before the next readable entry. The
    // search begins with small steps, so that it finds readable entries between damaged entries that are close
    // together. The steps grow with the gap, so that a long gap needs few BMC calls.
    std::optional<ZEL_entry_t> skipToReadableEntry(BMC_t& bmc, Range const& range)
    {
        std::optional<ZEL_entry_t> firstReadable;
        auto lastFailed = range.first;
        auto lastUnread = range.last;
        bool const responds = lastFailed < lastUnread && readEntryAtOrAfter(bmc, completeLog.last);
        while (responds && lastFailed < lastUnread) {
            // Skip an eighth of the gap that has been found so far, but at most half of the remaining numbers.
            auto const number =
                lastFailed + 1 + std::min((lastUnread - lastFailed - 1) / 2, (lastFailed - range.first) / 8);
            if (auto const entry = readEntryAtOrAfter(bmc, number)) {
                firstReadable = entry;
                lastUnread = number - 1;
            } else {
                lastFailed = number;
            }
        }
        ranges.push_back({range.first, lastUnread}); // the next call of read() tries these entries again
        return firstReadable;
    }

    // Reads the first entry that has this number or a higher one. If all entries have lower numbers, returns an entry
    // with the number -1. Tries twice, because the BMC may be busy for a moment. Returns std::nullopt if both attempts
    // fail.
    std::optional<ZEL_entry_t> readEntryAtOrAfter(BMC_t& bmc, int32_t number)
    {
        for (int attempt = 0; attempt < 2; ++attempt) {
            ZEL_entry_t entry = {};
            entry.number = number;
            if (int const result = ZMV::readLogEntryByNumber(bmc, entry)) {
                error = result;
                continue;
            }
            if (entry.number < number) // some BMCs return the newest entry if all numbers are lower
                entry.number = -1;
            return entry;
        }
        return std::nullopt;
    }

    std::optional<ZEL_entry_t> _newestRead;
};
