// Facts as the numbers and bytes that hardware holds. Each throws MachineError for a fact that doesn't fit.
#pragma once

#include "Machine.h"
#include "pcidev.h"

#include <cstdint>
#include <span>
#include <string>

namespace machine {

// A number, a truth value or a text such as "0x1A2B".
uint64_t toNumber(Json const& fact);

// A member as a number, or the given number when there is no such member.
uint64_t numberOf(Json const& facts, char const* name, uint64_t otherwise = 0);

// Seconds since 1970, written as such or as "2012-05-17 13:45:30" (UTC).
uint64_t toSeconds(Json const& fact);

std::string toLittleEndian(uint64_t number, size_t width);

// "02:00:5E:10:00:01", "30373237-3132" and the like: two digits a byte, whatever stands between them.
std::string toBytes(Json const& fact);

// "10 03 01 00", which toBytes reads.
std::string toHexText(std::span<uint8_t const> bytes);

// "85-FF-03" as the eight bytes of a location; those left out at the end are 0xFF, not set.
std::string toLocation(Json const& fact);

// "192.0.2.10" as four bytes in this order.
std::string toIpAddress(Json const& fact);

// "1a:04.2" as two bytes: the bus; the device in the high five bits, the function in the low three.
std::string toPciAddress(std::string const& text);
pcidev_t toPciDevice(std::string const& text);

} // namespace machine
