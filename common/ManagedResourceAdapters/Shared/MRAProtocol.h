// Result codes that all adapters return, and a cursor that walks through their lists of records.
#pragma once

#include "makeClassLogger.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// Results of getFirstData, getNextData and commitSet.
enum : int32_t { MRA_OK = 0, MRA_NO_MORE_DATA = 2, MRA_FAILED = 3 };

// Results of the getters of data objects.
enum : int32_t { MRA_VALID = 0, MRA_NOT_AVAILABLE = 1 };

inline int32_t toGetterResult(bool hasValue)
{
    return hasValue ? MRA_VALID : MRA_NOT_AVAILABLE;
}

// Lets an adapter return the records of a list one by one. Each call of visitNext() calls visit(record, position) for a
// single record. The first position is 1. The function returns MRA_OK, or MRA_NO_MORE_DATA after the last record. To
// start again from the first record, assign {} to the cursor.
class ListCursor {
public:
    template <class Record, class Visit>
    int32_t visitNext(std::vector<Record> const& records, Visit visit)
    {
        if (_next >= records.size())
            return MRA_NO_MORE_DATA;
        auto const& record = records[_next++];
        visit(record, static_cast<int32_t>(_next));
        return MRA_OK;
    }

private:
    size_t _next = 0;
};
