#include "ZMV_VZDiskPhysicalPackage.h"

namespace ZMV {

void ZMV_VZDiskPhysicalPackage::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t removableWhenOff = 3, removableWhenOnOrOff = 4;
    auto const drive = _drive->getRecord();
    addUnlessEmpty(instance, "SerialNumber", drive.getSerialNumber());
    addSameValue(instance, {"ElementName", "Name"}, describeLocation(drive));
    addUnlessEmpty(instance, "Manufacturer", drive.getManufacturer());
    addUnlessEmpty(instance, "Model", drive.getModel());
    instance.addProperty("HotSwappable", drive.getIsHotSwappable());
    instance.addProperty("RemovalConditions", drive.getIsHotSwappable() ? removableWhenOnOrOff : removableWhenOff);
    addSameValue(instance, {"PartNumber", "Version"}, "N/A");
    instance.addProperty("Description", "Rilex Disk Drive Physical Package");
}

} // namespace ZMV
