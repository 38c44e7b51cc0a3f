// Functions that convert JSON fields of the simulated server to the numbers and bytes that real hardware returns. They
// throw an exception if a field has an invalid value.
#pragma once

#include "Machine.h"
#include "pcidev.h"

#include <cstdint>
#include <string>

namespace machine {

// Converts a field to a number. The field must be a non-negative integer, a Boolean, or a hexadecimal text such as
// "0x1A2B".
uint64_t toNumber(Json const& field);

// Returns a member of an object as a number, or the default value if the object has no such member.
uint64_t getNumber(Json const& object, char const* name, uint64_t defaultValue = 0);

// Converts a time to the number of seconds since 1970. The field can contain this number, or a text in UTC such as
// "2012-05-17 13:45:30".
uint64_t toSeconds(Json const& field);

// Converts a number to `width` bytes, with the lowest byte first. Throws MachineError if the number doesn't fit.
std::string toLittleEndian(uint64_t number, size_t width);

// Converts a text with two hexadecimal digits for each byte, such as "02:00:5E:10:00:01" or "30373237-3132". Ignores
// all characters that are neither letters nor digits.
std::string toBytes(Json const& field);

// Converts the physical location of a device, such as "85-FF-03", to eight bytes. Missing bytes at the end become 0xFF,
// which means "not set".
std::string toLocation(Json const& field);

// Converts an IPv4 address such as "192.0.2.10" to four bytes, here 192, 0, 2 and 10.
std::string toIpAddress(Json const& field);

// Converts a PCI address such as "1a:04.2". toPciAddressBytes() returns two bytes: the first byte is the bus, and the
// second byte contains the device in its upper five bits and the function in its lower three bits.
std::string toPciAddressBytes(std::string const& text);
pcidev_t toPciAddress(std::string const& text);

} // namespace machine
