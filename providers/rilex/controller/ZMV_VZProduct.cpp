/*
 * Builds the product instance of a controller, with keys that are read from its current data each
 * time.
 */
#include "ZMV_VZProduct.h"

namespace ZMV {

void ZMV_VZProduct::addKeys(CmpiCpp::CmpiObjectPath& path) const
{
    auto const data = _controller.getData();
    path.addKey("IdentifyingNumber", "ZMV_VZProduct-" + std::to_string(_controller.index));
    // A key needs a value, so "UNKNOWN" replaces a model that cannot be read.
    path.addKey("Name", getValue(data, &RilexControllerData::getModel).value_or("UNKNOWN"));
    path.addKey("Vendor", "JQ");
    path.addKey("Version", getValue(data, &RilexControllerData::getFWVersion).value_or("UNKNOWN"));
}

void ZMV_VZProduct::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", _controller.getName());
}

} // namespace ZMV
