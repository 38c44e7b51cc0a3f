/*
 * Writes the properties that board slots and module sockets have in common, and asks the derived
 * class for the kind of tag.
 */
#include "MemorySlotLocation.h"

namespace ZMV {

void MemorySlotLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName", "Description"}, _place.makeDisplayName(_elementName));
    instance.addProperty("ElementLocationTag", getPhysicalPosition());
    instance.addProperty("ElementLocationTagDesc", getLocationTagKind());
    addLocationInformation(instance, _place.location, _logger);
}

} // namespace ZMV
