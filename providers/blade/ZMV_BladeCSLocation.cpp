#include "ZMV_BladeCSLocation.h"

namespace ZMV {

void ZMV_BladeCSLocation::addKeys(CmpiCpp::CmpiObjectPath& path) const
{
    path.addKey("Name", "VRT:ZMV_BladeCSLocation:" + _bay);
    path.addKey("PhysicalPosition", _bay);
}

void ZMV_BladeCSLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addEach(instance, {"Description", "ElementName", "Caption"}, "Blade Computer System Bay Location " + _bay);
    instance.addProperty("ElementLocationTag", ZMVUtil::getHostName());
    instance.addProperty("ElementLocationTagDesc", uint16_t{24});
    instance.addProperty("LocationInformation", textArray({_bay}));
    instance.addProperty("LocationInfoDesc", numberArray({14}));
}

} // namespace ZMV
