// Reads the records of an adapter. The adapter must define a type `DataObject`. The functions getFirstData and
// getNextData may have different parameters in each adapter.
//
//     for (auto const& fan : readAllRecords(*_fanMRA, _logger))
//         speeds.push_back(getValue(fan, &FanMRADataObject::getFanSpeed));
#pragma once

#include "MRAProtocol.h"

#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

template <class Data>
struct Records : std::vector<Data> {
    bool complete = false; // false if reading stopped at a record that could not be read
};

template <class Adapter>
Records<typename Adapter::DataObject> readAllRecords(Adapter& adapter, Logger logger)
{
    typename Adapter::DataObject record(logger);
    auto const readRecord = [&](bool isFirst) {
        if constexpr (requires { adapter.getFirstData(false, &record); })
            return isFirst ? adapter.getFirstData(false, &record) : adapter.getNextData(false, &record);
        else if constexpr (requires { adapter.getFirstData(false, record); })
            return isFirst ? adapter.getFirstData(false, record) : adapter.getNextData(false, record);
        else
            return isFirst ? adapter.getFirstData(&record) : adapter.getNextData(&record);
    };
    Records<typename Adapter::DataObject> records;
    int result = readRecord(true);
    for (; result == MRA_OK; result = readRecord(false))
        records.push_back(record);
    records.complete = result == MRA_NO_MORE_DATA;
    return records;
}

// Reads the records of an adapter that creates a new object for each record. The returned unique_ptr objects own the
// records.
template <class Adapter>
requires std::is_abstract_v<typename Adapter::DataObject>
auto readAllRecords(Adapter& adapter, Logger)
{
    Records<std::unique_ptr<typename Adapter::DataObject>> records;
    typename Adapter::DataObject* record = nullptr;
    int result = adapter.getFirstData(&record);
    for (; result == MRA_OK; result = adapter.getNextData(&record))
        records.emplace_back(record);
    records.complete = result == MRA_NO_MORE_DATA;
    return records;
}

// Calls a getter of a record and returns the value. Returns std::nullopt if the value is not available.
template <class Value, class Record>
std::optional<Value> getValue(std::type_identity_t<Record> const& record, int (Record::*getter)(Value&) const)
{
    Value value = {};
    return (record.*getter)(value) == MRA_VALID ? std::optional(value) : std::nullopt;
}

// Calls a getter whose value has an enumeration type, and returns the value as an int. Returns std::nullopt if the
// value is not available.
template <class Value, class Record>
std::optional<int> getValueAsInt(std::type_identity_t<Record> const& record, int (Record::*getter)(Value&) const)
{
    auto const value = getValue(record, getter);
    return value ? std::optional(static_cast<int>(*value)) : std::nullopt;
}
