// The records of an adapter as a range, whatever the adapter's way of handing them out:
//
//     for (auto const& fan : recordsOf(*_fanMRA, _logger))
#pragma once

#include "Logger.h"

#include <memory>
#include <type_traits>
#include <vector>

namespace ZMV {

// All of them, or those before the one that could not be read.
template <class Data>
struct Records : std::vector<Data> {
    bool complete = false;
};

template <class Adapter>
Records<typename Adapter::DataObject> recordsOf(Adapter& adapter, Logger const& logger)
{
    constexpr int delivered = 0, noMore = 2;
    typename Adapter::DataObject record(logger);
    auto const read = [&](bool first) {
        if constexpr (requires { adapter.getFirstData(false, &record); })
            return first ? adapter.getFirstData(false, &record) : adapter.getNextData(false, &record);
        else if constexpr (requires { adapter.getFirstData(false, record); })
            return first ? adapter.getFirstData(false, record) : adapter.getNextData(false, record);
        else
            return first ? adapter.getFirstData(&record) : adapter.getNextData(&record);
    };
    Records<typename Adapter::DataObject> records;
    int result = read(true);
    for (; result == delivered; result = read(false))
        records.push_back(record);
    records.complete = result == noMore;
    return records;
}

// The same of an adapter that makes its records itself.
template <class Adapter>
requires std::is_abstract_v<typename Adapter::DataObject>
auto recordsOf(Adapter& adapter, Logger const&)
{
    constexpr int delivered = 0, noMore = 2;
    Records<std::unique_ptr<typename Adapter::DataObject const>> records;
    typename Adapter::DataObject* record = nullptr;
    int result = adapter.getFirstData(&record);
    for (; result == delivered; result = adapter.getNextData(&record))
        records.emplace_back(record);
    records.complete = result == noMore;
    return records;
}

} // namespace ZMV
