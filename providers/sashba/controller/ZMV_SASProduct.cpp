#include "ZMV_SASProduct.h"

namespace ZMV {

void ZMV_SASProduct::addKeys(CmpiCpp::CmpiObjectPath& path) const
{
    path.addKey("IdentifyingNumber", makeNumberedName("ZMV_SASProduct", {_hba.controllerIndex}));
    path.addKey("Name", getHbaModelName(_hba));
    path.addKey("Vendor", "JQ");
    path.addKey("Version", _hba.firmwareVersion);
}

void ZMV_SASProduct::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba));
}

} // namespace ZMV
