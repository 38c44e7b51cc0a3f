#include "MemorySlotLocation.h"

namespace ZMV {

void MemorySlotLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName", "Description"}, _place.name(_name));
    instance.addProperty("ElementLocationTag", physicalPosition());
    instance.addProperty("ElementLocationTagDesc", tagKind());
    addLocationInformation(instance, _place.location, _logger);
}

} // namespace ZMV
