// Texts from hardware (firmware tables, inventory records, logs, SCSI) may hold any bytes; clients take no control
// character and nothing that is no valid UTF-8.
#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace ZMV {

namespace detail {

// The length of the character that the bytes begin with; 0 when they begin with none that clients take.
inline size_t characterLength(std::string_view bytes)
{
    auto const first = static_cast<uint8_t>(bytes[0]);
    if (first < 0x80)
        return first >= 0x20 && first != 0x7F;
    size_t const length = std::countl_one(first);
    if (length < 2 || length > 4 || length > bytes.size())
        return 0;
    char32_t character = first & (0x7F >> length);
    for (char const byte : bytes.substr(1, length - 1)) {
        if ((byte & 0xC0) != 0x80)
            return 0;
        character = character << 6 | (byte & 0x3F);
    }
    constexpr char32_t lowest[] = {0xA0, 0x800, 0x10000}; // below 0xA0 there are control characters
    bool const isSurrogate = character >= 0xD800 && character < 0xE000;
    return character >= lowest[length - 2] && character < 0x110000 && !isSurrogate ? length : 0;
}

} // namespace detail

// "\x" and the byte's value in decimal digits.
inline std::string escapedByte(char byte)
{
    return "\\x" + std::to_string(static_cast<uint8_t>(byte));
}

// The text with every other byte escaped, and without a line feed at its end.
inline std::string validText(std::string_view bytes)
{
    if (bytes.ends_with('\n'))
        bytes.remove_suffix(1);
    std::string text;
    while (!bytes.empty()) {
        auto const length = detail::characterLength(bytes);
        text += length ? bytes.substr(0, length) : escapedByte(bytes[0]);
        bytes.remove_prefix(std::max<size_t>(length, 1));
    }
    return text;
}

} // namespace ZMV
