// The files below "/sys/class/net", in which Linux describes network interfaces.
#pragma once

#include "Machine.h"
#include "RootFolder.h"

namespace machine {

// Makes the files from the field "host/interfaces" of the simulated server. Ignores the PCI address of an interface
// that has no driver.
Files makeNetworkFiles(Json const& interfaces);

} // namespace machine
