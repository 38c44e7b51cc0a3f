// What Linux tells of network interfaces below "/sys/class/net".
#pragma once

#include "Machine.h"
#include "RootFolder.h"

namespace machine {

// From the facts at "host/interfaces". Interfaces with a driver have a device.
Files makeNetworkFiles(Json const& interfaces);

} // namespace machine
