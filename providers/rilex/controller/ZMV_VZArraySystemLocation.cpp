/*
 * Builds the location instance of a controller from its physical location; a controller that is
 * not in a slot gets "0" as its first location value.
 */
#include "ZMV_VZArraySystemLocation.h"

#include "Location.h"
#include "ZMVPhysloc.h"

namespace ZMV {

void ZMV_VZArraySystemLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t slotNumber = 3, slot = 23;
    auto const location = _controller.getLocation();
    addSameValue(instance, {"Caption", "Description", "ElementName"}, _controller.getNameAssumingExternal());
    instance.addProperty("ElementLocationTag", ZMVPhysloc::physlocToHWLocation(location));
    instance.addProperty("ElementLocationTagDesc", location == BMC_physloc_NULL ? slotNumber : slot);
    auto information = readLocationInformation(location, _logger);
    // front() needs a non-empty list, so nothing is replaced if no location information could be
    // read.
    if (!information.values.empty()) {
        information.kinds.front() = slotNumber;
        if (!_controller.isInSlot())
            information.values.front() = std::string("0");
    }
    addLocationInformation(instance, information);
}

} // namespace ZMV
