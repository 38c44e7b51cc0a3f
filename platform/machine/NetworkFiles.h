// The files below "/sys/class/net", in which Linux describes network interfaces.
#pragma once

#include "Machine.h"
#include "RootFolder.h"

namespace machine {

// Returns the contents of the files for the interfaces in the field "host/interfaces" of the simulated server. The
// files contain the PCI address of an interface only if the interface also has a driver.
Files makeNetworkFiles(Json const& interfaces);

} // namespace machine
