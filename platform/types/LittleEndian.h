#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <span>

// The number at an offset of a record, lowest byte first; bytes beyond the record's end count as 0.
template <std::unsigned_integral Number>
constexpr Number littleEndian(std::span<uint8_t const> record, size_t offset)
{
    Number number = 0;
    for (size_t i = 0; i < sizeof(Number) && offset + i < record.size(); ++i)
        number |= static_cast<Number>(Number{record[offset + i]} << 8 * i);
    return number;
}
