#include "MemoryPlace.h"

#include "ZMVPhysloc.h"

namespace ZMV {

std::string MemoryPlace::id(char const* className) const
{
    return ZMVPhysloc::physlocToUniqueID(className, location, number);
}

std::string MemoryPlace::name(std::string const& element, char const* unplaced) const
{
    auto const place = location == BMC_physloc_NULL ? unplaced : ZMVPhysloc::physlocToHWLocation(location);
    return element + place + (processor.value_or(0) ? " on Processor " + std::to_string(*processor) : "");
}

} // namespace ZMV
