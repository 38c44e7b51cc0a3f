// What the stand-ins share that answer for the machine.
#pragma once

#include "Bytes.h"

#include <functional>
#include <span>

namespace machine {

// A part of a record. What lies beyond the record's end is not written, and reads as 0.
void write(std::span<uint8_t> record, size_t offset, std::string_view bytes);
uint64_t readNumber(std::span<uint8_t const> record, size_t offset, size_t width);
std::span<uint8_t const> withoutFinalZeros(std::span<uint8_t const> record);

// The pointer to a member of an object, whatever its name holds.
std::string memberOf(std::string const& pointer, std::string const& name);

// Does the work of a stand-in's operation and gives its result, unless the machine asks for a failure: then its code.
// Facts that make no sense are told to the machine and give -1.
int perform(std::string const& operation, std::string const& what, std::function<int()> const& work);

} // namespace machine
