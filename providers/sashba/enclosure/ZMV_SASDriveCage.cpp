#include "ZMV_SASDriveCage.h"

namespace ZMV {

void ZMV_SASDriveCage::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", _box.locationText);
    addSameValue(instance, {"Name", "SerialNumber"}, _box.serialNumber);
    instance.addProperty("Manufacturer", _box.vendorId);
    instance.addProperty("Model", _box.productId);
    addSameValue(instance, {"PartNumber", "Version"}, "N/A");
    instance.addProperty("RemovalConditions", uint16_t{2}); // 2: not applicable
    instance.addProperty("DriveBays", _box.driveBayCount);
    addSameValue(instance, {"BackplaneSpeed", "DuplexLocation"}, uint16_t{0}); // 0: unknown
}

} // namespace ZMV
