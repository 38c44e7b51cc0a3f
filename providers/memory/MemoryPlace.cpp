/*
 * Turns a memory location into an ID and a readable name.
 */
#include "MemoryPlace.h"

#include "ZMVPhysloc.h"

namespace ZMV {

std::string MemoryPlace::makeId(char const* className) const
{
    return ZMVPhysloc::physlocToUniqueID(className, location, fallbackNumber);
}

std::string MemoryPlace::makeDisplayName(std::string const& elementName, char const* unknownLocation) const
{
    auto const locationText =
        location == BMC_physloc_NULL ? unknownLocation : ZMVPhysloc::physlocToHWLocation(location);
    // Processor 0 is treated like an unknown processor: neither adds a suffix, while 2 adds " on
    // Processor 2".
    return elementName + locationText + (processor.value_or(0) ? " on Processor " + std::to_string(*processor) : "");
}

} // namespace ZMV
