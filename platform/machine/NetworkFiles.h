// The files below "/sys/class/net", in which Linux describes network interfaces.
#pragma once

#include "Machine.h"
#include "RootFolder.h"

namespace machine {

// Returns the contents of these files for the interfaces in the field "host/interfaces" of the simulated server.
// Ignores the PCI address of an interface that has no driver.
Files makeNetworkFiles(Json const& interfaces);

} // namespace machine
