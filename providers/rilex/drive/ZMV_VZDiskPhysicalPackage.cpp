#include "ZMV_VZDiskPhysicalPackage.h"

namespace ZMV {

void ZMV_VZDiskPhysicalPackage::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t removableWhenOff = 3, removableWhenOnOrOff = 4;
    auto const& drive = _drive->now();
    auto const addUnlessEmpty = [&](char const* name, std::string const& text) {
        if (!text.empty())
            instance.addProperty(name, text);
    };
    addUnlessEmpty("SerialNumber", drive.getSerialNumber());
    addEach(instance, {"ElementName", "Name"}, placeOf(drive));
    addUnlessEmpty("Manufacturer", drive.getManufacturer());
    addUnlessEmpty("Model", drive.getModel());
    instance.addProperty("HotSwappable", drive.getIsHotSwappable());
    instance.addProperty("RemovalConditions", drive.getIsHotSwappable() ? removableWhenOnOrOff : removableWhenOff);
    addEach(instance, {"PartNumber", "Version"}, "N/A");
    instance.addProperty("Description", "Rilex Disk Drive Physical Package");
}

} // namespace ZMV
