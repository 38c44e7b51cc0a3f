#include "ZMV_SASStorageEnclosureLocation.h"

namespace ZMV {

std::string ZMV_SASStorageEnclosureLocation::getPhysicalPosition() const
{
    return "Port:" + _box.port + "-Box:" + std::to_string(_box.boxNumber);
}

void ZMV_SASStorageEnclosureLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"ElementName", "Caption", "Description"}, _box.locationText);
    instance.addProperty("ElementLocationTag", "Unknown");
    instance.addProperty("ElementLocationTagDesc", uint16_t{19}); // 19: connector
}

} // namespace ZMV
