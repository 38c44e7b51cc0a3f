#include "ZMV_SASPhysicalPackage.h"

namespace ZMV {

void ZMV_SASPhysicalPackage::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba));
    instance.addProperty("Description", "Host Based RAID Controller");
    addSameValue(instance, {"Name", "SerialNumber"}, _hba.serialNumber);
    instance.addProperty("Manufacturer", "JQ");
    instance.addProperty("Model", getHbaModelName(_hba));
    instance.addProperty("PartNumber", "N/A");
    instance.addProperty("RemovalConditions", uint16_t{2}); // 2: not applicable
}

} // namespace ZMV
