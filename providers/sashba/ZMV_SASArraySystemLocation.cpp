/*
 * Publishes where an adapter is plugged in. The slot number serves as the location tag and again
 * as the only entry of the location array.
 */
#include "ZMV_SASArraySystemLocation.h"

namespace ZMV {

void ZMV_SASArraySystemLocation::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addEach(instance, {"Caption", "ElementName", "Description"}, getHbaName(_hba));
    instance.addProperty("ElementLocationTag", physicalPosition());
    instance.addProperty("ElementLocationTagDesc", uint16_t{23});
    instance.addProperty("LocationInformation", textArray({physicalPosition()}));
    instance.addProperty("LocationInfoDesc", numberArray({3}));
}

} // namespace ZMV
