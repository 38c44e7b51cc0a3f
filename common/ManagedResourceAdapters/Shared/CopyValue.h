// Helpers for the getters and setters of data objects. All functions return MRA_VALID or MRA_NOT_AVAILABLE.
#pragma once

#include "MRAProtocol.h"

#include <optional>
#include <string>
#include <type_traits>

template <class From, class To>
int copyValue(From const& from, To& to)
{
    to = from;
    return MRA_VALID;
}

// Copies a value if it is available. Otherwise, leaves `to` unchanged.
template <class From, class To>
int copyIfAvailable(bool isAvailable, From const& from, To& to)
{
    if (!isAvailable)
        return MRA_NOT_AVAILABLE;
    return copyValue(from, to);
}

template <class From, class To>
int copyIfAvailable(std::optional<From> const& from, To& to)
{
    return from ? copyValue(*from, to) : MRA_NOT_AVAILABLE;
}

inline int copyIfNotEmpty(std::string const& from, std::string& to)
{
    return copyIfAvailable(!from.empty(), from, to);
}

template <class Value>
int copyIfNotEmpty(std::vector<Value> const& from, std::vector<Value>& to)
{
    return copyIfAvailable(!from.empty(), from, to);
}

// Always copies the value. Returns MRA_NOT_AVAILABLE if the value is equal to valueIfUnavailable, and MRA_VALID
// otherwise.
template <class Value>
int copyAndCheckAvailability(std::type_identity_t<Value> const& valueIfUnavailable, Value const& from, Value& to)
{
    to = from;
    return toGetterResult(from != valueIfUnavailable);
}
