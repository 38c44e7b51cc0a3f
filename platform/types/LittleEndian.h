#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <span>

// Reads a number at an offset of a binary record. The record contains the lowest byte of the number first. Bytes beyond
// the end of the record are read as 0.
template <std::unsigned_integral Number>
constexpr Number readLittleEndian(std::span<uint8_t const> record, size_t offset)
{
    Number number = 0;
    for (size_t i = 0; i < sizeof(Number) && offset + i < record.size(); ++i)
        number |= static_cast<Number>(Number{record[offset + i]} << 8 * i);
    return number;
}
