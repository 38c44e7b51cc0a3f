// Short ways to read an adapter, whatever its way of handing out records:
//
//     for (auto const& fan : recordsOf(*_fanMRA, _logger))
//         speeds.push_back(valueOf(fan, &FanMRADataObject::getFanSpeed));
#pragma once

#include "MRAProtocol.h"

#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

// All of an adapter's records, or those before the one that could not be read.
template <class Data>
struct Records : std::vector<Data> {
    bool complete = false;
};

template <class Adapter>
Records<typename Adapter::DataObject> recordsOf(Adapter& adapter, Logger const& logger)
{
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
    for (; result == MRA_OK; result = read(false))
        records.push_back(record);
    records.complete = result == MRA_NO_MORE_DATA;
    return records;
}

// The same of an adapter that makes its records itself.
template <class Adapter>
requires std::is_abstract_v<typename Adapter::DataObject>
auto recordsOf(Adapter& adapter, Logger const&)
{
    Records<std::unique_ptr<typename Adapter::DataObject>> records;
    typename Adapter::DataObject* record = nullptr;
    int result = adapter.getFirstData(&record);
    for (; result == MRA_OK; result = adapter.getNextData(&record))
        records.emplace_back(record);
    records.complete = result == MRA_NO_MORE_DATA;
    return records;
}

// What a getter of a record answers, when it has a value.
template <class Value, class Record>
std::optional<Value> valueOf(std::type_identity_t<Record> const& record, int (Record::*getter)(Value&) const)
{
    Value value = {};
    return (record.*getter)(value) == MRA_VALID ? std::optional(value) : std::nullopt;
}

// The same for an enumeration, as its number.
template <class Value, class Record>
std::optional<int> codeOf(std::type_identity_t<Record> const& record, int (Record::*getter)(Value&) const)
{
    auto const value = valueOf(record, getter);
    return value ? std::optional(static_cast<int>(*value)) : std::nullopt;
}
