// The files below "/proc/bus/pci" and "/sys/bus/pci", in which Linux describes the PCI devices.
#pragma once

#include "Machine.h"
#include "RootFolder.h"

namespace machine {

// Returns the contents of the files for the devices in the section "pci" of the simulated server.
Files makePciFiles(Json const& pci);

} // namespace machine
