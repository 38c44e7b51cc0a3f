#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// Returns the text for a code. The first element of `texts` belongs to `firstCode`. Returns `defaultText` if the table
// doesn't contain the code.
template <class Code, size_t size>
std::string getCodeText(char const* const (&texts)[size], Code code, char const* defaultText, uint32_t firstCode = 0)
{
    auto const position = static_cast<uint32_t>(code) - firstCode;
    return position < size ? texts[position] : defaultText;
}
