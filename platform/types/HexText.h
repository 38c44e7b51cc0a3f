#pragma once

#include <cstdint>
#include <span>
#include <string>

// Returns two upper-case hexadecimal digits for each byte, with the separator between the bytes: "01-FF".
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
