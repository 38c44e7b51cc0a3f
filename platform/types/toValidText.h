// Texts that come from hardware (firmware tables, inventory records, logs, SCSI) can contain any bytes. Clients reject
// control characters and invalid UTF-8, so these texts must be converted before they are published.
#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace ZMV {

namespace detail {

// Returns the length of the UTF-8 character at the beginning of the text, in bytes. Returns 0 if the character is
// invalid or a control character.
inline size_t getCharacterLength(std::string_view bytes)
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
    // The lowest valid characters with 2, 3 and 4 bytes. With 2 bytes, the lowest is 0xA0, because the characters from
    // 0x80 to 0x9F are control characters.
    constexpr char32_t lowest[] = {0xA0, 0x800, 0x10000};
    bool const isSurrogate = character >= 0xD800 && character < 0xE000;
    return character >= lowest[length - 2] && character < 0x110000 && !isSurrogate ? length : 0;
}

} // namespace detail

// Returns "\x" followed by the value of the byte. The digits are decimal on purpose, although "\x" usually precedes
// hexadecimal digits.
inline std::string escapeByte(char byte)
{
    return "\\x" + std::to_string(static_cast<uint8_t>(byte));
}

// Removes a line feed at the end of the text, and replaces control characters and invalid UTF-8 by escape sequences
// (see escapeByte()).
inline std::string toValidText(std::string_view bytes)
{
    if (bytes.ends_with('\n'))
        bytes.remove_suffix(1);
    std::string text;
    while (!bytes.empty()) {
        auto const length = detail::getCharacterLength(bytes);
        text += length ? bytes.substr(0, length) : escapeByte(bytes[0]);
        bytes.remove_prefix(std::max<size_t>(length, 1));
    }
    return text;
}

} // namespace ZMV
