/*
 * Builds the location instance from two values: the bay position, which goes into the names and
 * LocationInformation, and the host name, which becomes the location tag.
 */
#include "ZMV_BladeCSLocation.h"

namespace ZMV {

void ZMV_BladeCSLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Description", "ElementName", "Caption"},
                 "Blade Computer System Bay Location " + getPhysicalPosition());
    instance.addProperty("ElementLocationTag", ZMVUtil::getHostName());
    instance.addProperty("ElementLocationTagDesc", uint16_t{24});
    instance.addProperty("LocationInformation", makeStringArray({getPhysicalPosition()}));
    instance.addProperty("LocationInfoDesc", makeUint16Array({14}));
}

} // namespace ZMV
