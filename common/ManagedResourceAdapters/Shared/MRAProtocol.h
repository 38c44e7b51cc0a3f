// What all adapters have in common: results, log sources, the cursor over a list of records.
#pragma once

#include "loggerFor.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// Results of getFirstData, getNextData and commitSet.
enum : int32_t { MRA_OK = 0, MRA_NO_MORE_DATA = 2, MRA_FAILED = 3 };

// Results of the getters of data objects.
enum : int32_t { MRA_VALID = 0, MRA_NOT_AVAILABLE = 1 };

inline int32_t validIf(bool available)
{
    return available ? MRA_VALID : MRA_NOT_AVAILABLE;
}

// An adapter's position in its list of records. Both operations hand one record and its place, counted from 1, to
// deliver(record, place), and answer as getFirstData and getNextData do.
class ListCursor {
public:
    template <class Record, class Deliver>
    int32_t first(std::vector<Record> const& records, Deliver deliver)
    {
        _next = 0;
        return next(records, deliver);
    }

    template <class Record, class Deliver>
    int32_t next(std::vector<Record> const& records, Deliver deliver)
    {
        if (_next >= records.size())
            return MRA_NO_MORE_DATA;
        auto const& record = records[_next++];
        deliver(record, static_cast<int32_t>(_next));
        return MRA_OK;
    }

private:
    size_t _next = 0;
};
