#pragma once

#include <cstdint>
#include <span>
#include <string>

// Converts each byte to two upper-case hexadecimal digits, with the separator between the bytes. With the separator
// "-", the result looks like "01-FF".
inline std::string toHexDigits(std::span<uint8_t const> bytes, std::string const& separator = {})
{
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (auto const byte : bytes) {
        if (!text.empty())
            text += separator;
        text += {digits[byte >> 4], digits[byte & 0x0F]};
    }
    return text;
}
