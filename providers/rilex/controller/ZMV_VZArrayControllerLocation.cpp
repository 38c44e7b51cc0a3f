/*
 * Describes where a controller sits, using the location that the controller last published.
 */
#include "ZMV_VZArrayControllerLocation.h"

#include "ZMVPhysloc.h"

namespace ZMV {

void ZMV_VZArrayControllerLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t slot = 23;
    auto const location = _controller.getLocation();
    // The same text serves all three properties, and begins with "Rilex External" if the location
    // is unknown.
    addSameValue(instance, {"Caption", "Description", "ElementName"}, _controller.getNameAssumingExternal());
    instance.addProperty("ElementLocationTag", ZMVPhysloc::physlocToHWLocation(location));
    instance.addProperty("ElementLocationTagDesc", slot);
    addLocationInformation(instance, location, _logger);
}

} // namespace ZMV
