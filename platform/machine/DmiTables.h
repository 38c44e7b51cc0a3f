// The tables that the firmware leaves for the operating system, in the public SMBIOS format.
#pragma once

#include "Machine.h"

#include <string>

namespace machine {

struct DmiTables {
    std::string entryPoint;
    std::string structures;
};

// From the facts below "smbios".
DmiTables makeDmiTables(Json const& facts);

} // namespace machine
