#pragma once

#include "orbmc.h"

#include <string>

// Formats a location as a string like "85-FF-03-FF-FF-FF-FF-FF". This string is a key of the CIM instances that
// represent locations.
inline std::string formatLocation(physloc_t const& location)
{
    char text[24];
    BMC_physloc_to_str(&location, text);
    return text;
}
