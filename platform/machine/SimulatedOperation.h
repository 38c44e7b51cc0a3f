// Functions that the simulated versions of the hardware libraries use.
#pragma once

#include "Bytes.h"

#include <functional>
#include <span>

namespace machine {

// Copies bytes to an offset of a record. Ignores bytes that would be written beyond the end of the record.
void writeBytes(std::span<uint8_t> record, size_t offset, std::string_view bytes);

// Copies a text to a field, which must already be filled with zeros. Truncates the text if it is too long, so that
// there is always a zero after the text.
template <size_t size>
void copyToField(char (&field)[size], std::string const& text)
{
    text.copy(field, size - 1);
}

// Reads a number that consists of `width` bytes, with the lowest byte first. Bytes beyond the end of the record are
// read as 0.
uint64_t readNumber(std::span<uint8_t const> record, size_t offset, size_t width);

std::span<uint8_t const> trimTrailingZeros(std::span<uint8_t const> record);

// Returns the JSON pointer to a member of the object at `pointer`. The name of the member can contain any characters.
std::string appendToPointer(std::string const& pointer, std::string const& memberName);

// Simulates an operation of a hardware library, and returns its result code:
// - If the section "failures" of the simulated server contains an error code for this operation and its target, returns
//   this code without calling `work`.
// - If `work` throws an exception, for example because a field has an invalid value, calls Machine::reportError() and
//   returns -1.
// - Otherwise, returns the result of `work`.
int simulateOperation(std::string const& operation, std::string const& target, std::function<int()> const& work);

} // namespace machine
