#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// The text of a code, from a table of texts that begins at the code "first".
template <class Code, size_t size>
std::string codeText(char const* const (&texts)[size], Code code, char const* otherwise, uint32_t first = 0)
{
    auto const position = static_cast<uint32_t>(code) - first;
    return position < size ? texts[position] : otherwise;
}
