#include "ZMV_VZDriveCage.h"

namespace ZMV {

void ZMV_VZDriveCage::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t notApplicable = 2;
    auto const enclosure = _enclosure->getRecord();
    auto const& serialNumber = enclosure.getSerialNumber();
    addSameValue(instance, {"SerialNumber", "Name"}, serialNumber.empty() ? "N/A" : serialNumber);
    instance.addProperty("ElementName", "Port: " + pathsToPortStr(enclosure.getPaths()));
    addUnlessEmpty(instance, "Manufacturer", enclosure.getManufacturer());
    addUnlessEmpty(instance, "Model", enclosure.getModel());
    addSameValue(instance, {"PartNumber", "Version"}, "N/A");
    instance.addProperty("Description", "Rilex Drive Cage");
    instance.addProperty("RemovalConditions", notApplicable);
    instance.addProperty("BackplaneSpeed", static_cast<uint16_t>(enclosure.getBackplaneSpeed()));
    instance.addProperty("DriveBays", uint32_t{enclosure.getDriveBays()});
    instance.addProperty("DuplexLocation", static_cast<uint16_t>(enclosure.getDuplexLocation()));
}

} // namespace ZMV
