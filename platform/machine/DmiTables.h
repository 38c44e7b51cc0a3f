// The tables in which the firmware describes the hardware to the operating system, in the public SMBIOS format.
#pragma once

#include "Machine.h"

#include <string>

namespace machine {

struct DmiTables {
    std::string entryPoint;
    std::string structures;
};

// Makes the tables from the section "smbios" of the simulated server.
DmiTables makeDmiTables(Json const& smbios);

} // namespace machine
