// What the getters and setters of data objects do.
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

// Leaves the target alone when the value is not available.
template <class From, class To>
int copyValueIf(bool available, From const& from, To& to)
{
    if (!available)
        return MRA_NOT_AVAILABLE;
    return copyValue(from, to);
}

template <class From, class To>
int copyValueIf(std::optional<From> const& from, To& to)
{
    return from ? copyValue(*from, to) : MRA_NOT_AVAILABLE;
}

inline int copyText(std::string const& from, std::string& to)
{
    return copyValueIf(!from.empty(), from, to);
}

template <class Value>
int copyList(std::vector<Value> const& from, std::vector<Value>& to)
{
    return copyValueIf(!from.empty(), from, to);
}

// Copies in any case; one value stands for there being none.
template <class Value>
int copyValueUnless(std::type_identity_t<Value> const& none, Value const& from, Value& to)
{
    to = from;
    return validIf(from != none);
}
