// What those stand-ins share that answer from the facts of the machine.
#pragma once

#include <Bytes.h>

#include <functional>
#include <span>

namespace machine {

// A member as a number, or the given number when there is no such member.
uint64_t numberOf(Json const& facts, char const* name, uint64_t otherwise = 0);

// Seconds since 1970, written as such or as "2012-05-17 13:45:30" (UTC).
uint64_t toSeconds(Json const& fact);

// "192.0.2.10" as four bytes in this order.
std::string toIpAddress(Json const& fact);

// "10 03 01 00", which toBytes reads.
std::string toHexText(std::span<uint8_t const> bytes);

// A part of a record. What lies beyond the record's end is not written, and reads as 0.
void write(std::span<uint8_t> record, size_t offset, std::string_view bytes);
uint64_t readNumber(std::span<uint8_t const> record, size_t offset, size_t width);

// The pointer to a member of an object, whatever its name holds.
std::string memberOf(std::string const& pointer, std::string const& name);

// Does the work of a stand-in's operation and gives its result, unless the machine asks for a failure: then its code.
// Facts that make no sense are told on standard error and give -1.
int perform(std::string const& operation, std::string const& what, std::function<int()> const& work);

} // namespace machine
