#pragma once

#include <cstdint>
#include <span>
#include <string>

// The bytes in order, each as two upper-case hexadecimal digits.
inline std::string hexText(std::span<uint8_t const> bytes, std::string const& separator = {})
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
