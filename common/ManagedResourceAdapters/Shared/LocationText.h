#pragma once

#include "orbmc.h"

#include <string>

// "85-FF-03-FF-FF-FF-FF-FF", a key of the classes of locations.
inline std::string toText(physloc_t const& location)
{
    char text[24];
    BMC_physloc_to_str(&location, text);
    return text;
}
