#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <span>

// Reads a number from a record in which numbers are stored with their lowest byte first. Bytes beyond the end of the
// record are read as 0.
template <std::unsigned_integral Number>
constexpr Number readLittleEndian(std::span<uint8_t const> record, size_t offset)
{
    Number number = 0;
    for (size_t i = 0; i < sizeof(Number) && offset + i < record.size(); ++i)
        number |= static_cast<Number>(Number{record[offset + i]} << 8 * i);
    return number;
}
