#include "ZMV_SASFirmware.h"

namespace ZMV {

void ZMV_SASFirmware::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const model = getHbaModelName(_hba);
    addFirmwareIdentity(instance, "HBA Firmware", model, "Storage Controller");
    instance.addProperty("ElementName", model);
    instance.addProperty("TargetTypes", makeStringArray({model}));
    instance.addProperty("Manufacturer", "JQ");
    instance.addProperty("VersionString", _hba.firmwareVersion);
    instance.addProperty("IsEntity", false);
}

} // namespace ZMV
