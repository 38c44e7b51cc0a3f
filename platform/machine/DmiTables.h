// The SMBIOS tables, in which the firmware describes the hardware to the operating system. Their format is a public
// standard.
#pragma once

#include "Machine.h"

#include <string>

namespace machine {

struct DmiTables {
    std::string entryPoint; // contains the number of the structures and their total length
    std::string structures;
};

// Returns the tables for the section "smbios" of the simulated server.
DmiTables makeDmiTables(Json const& smbios);

} // namespace machine
