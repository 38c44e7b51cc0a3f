// Facts as the bytes that hardware tables hold. Each throws MachineError for a fact that doesn't fit.
#pragma once

#include "Machine.h"

#include <cstdint>
#include <string>

namespace machine {

// A number, a truth value or a text such as "0x1A2B".
uint64_t toNumber(Json const& fact);

std::string toLittleEndian(uint64_t number, size_t width);

// "02:00:5E:10:00:01", "30373237-3132" and the like: two digits a byte, whatever stands between them.
std::string toBytes(Json const& fact);

// "1a:04.2" as two bytes: the bus; the device in the high five bits, the function in the low three.
std::string toPciAddress(std::string const& text);

} // namespace machine
