#pragma once

#include "orbmc.h"

#include <string>

// Returns a text like "85-FF-03-FF-FF-FF-FF-FF". Clients see it as a key of the CIM instances that represent locations.
inline std::string formatLocation(physloc_t const& location)
{
    char text[24];
    BMC_physloc_to_str(&location, text);
    return text;
}
