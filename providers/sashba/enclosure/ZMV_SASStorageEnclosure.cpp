#include "ZMV_SASStorageEnclosure.h"

namespace ZMV {

void ZMV_SASStorageEnclosure::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"ElementName", "Name"}, _box.locationText);
    instance.addProperty("Manufacturer", _box.vendorId);
    instance.addProperty("Model", _box.productId);
    addSameValue(instance, {"PartNumber", "Version"}, "N/A");
    instance.addProperty("SerialNumber", _box.serialNumber);
    instance.addProperty("RemovalConditions", uint16_t{2}); // 2: not applicable
    instance.addProperty("Location", uint16_t{0});          // 0: unknown
}

} // namespace ZMV
