// The PCI functions as Linux serves them below "/proc/bus/pci".
#pragma once

#include "Machine.h"
#include "RootFolder.h"

namespace machine {

// From the facts below "pci".
Files makePciFiles(Json const& facts);

} // namespace machine
