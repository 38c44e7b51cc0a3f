#include "ZMV_SASDiskPhysicalPackage.h"

namespace ZMV {

void ZMV_SASDiskPhysicalPackage::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"ElementName", "Name", "Caption"}, _drive.locationText);
    instance.addProperty("Description", "SAS HBA Disk Drive Physical Package");
    instance.addProperty("Manufacturer", _drive.vendorId);
    instance.addProperty("Model", _drive.productId);
    addSameValue(instance, {"PartNumber", "Version"}, "N/A");
    instance.addProperty("SerialNumber", _drive.serialNumber);
    bool const hotSwappable = _hba.modelCode >= 3;
    instance.addProperty("HotSwappable", hotSwappable);
    // 4: removable while the server is on or off; 3: only while it is off
    instance.addProperty("RemovalConditions", hotSwappable ? uint16_t{4} : uint16_t{3});
}

} // namespace ZMV
