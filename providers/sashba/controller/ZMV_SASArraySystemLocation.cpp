#include "ZMV_SASArraySystemLocation.h"

namespace ZMV {

// Makes the keys from the current slot number at each call, because the number may still be unknown when the adapter is
// published.
void ZMV_SASArraySystemLocation::addKeys(CmpiCpp::CmpiObjectPath& path) const
{
    auto const slot = std::to_string(_hba.slotNumber);
    path.addKey("Name", "PCISLOT-" + slot);
    path.addKey("PhysicalPosition", slot);
}

void ZMV_SASArraySystemLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const slot = std::to_string(_hba.slotNumber);
    addSameValue(instance, {"Caption", "ElementName", "Description"}, getHbaName(_hba));
    instance.addProperty("ElementLocationTag", slot);
    instance.addProperty("ElementLocationTagDesc", uint16_t{23}); // 23: slot
    instance.addProperty("LocationInformation", makeStringArray({slot}));
    instance.addProperty("LocationInfoDesc", makeUint16Array({3})); // 3: slot number
}

} // namespace ZMV
