#include "Location.h"

#include "Properties.h"
#include "ZMVPhysloc.h"

namespace ZMV {

std::string toText(physloc_t const& location)
{
    char text[24];
    BMC_physloc_to_str(&location, text);
    return text;
}

void addLocationInformation(CmpiCpp::CmpiInstance& instance, physloc_t const& location, Logger const& logger)
{
    std::vector<std::string> values;
    std::vector<unsigned short> codes;
    if (ZMVPhysloc::createLocationInfoVectors(location, &values, &codes) != 0) {
        logger.error("lengths do not match for indexed arrays LocationInfo and LocationInfoDesc.");
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM,
                                  "lengths do not match for index arrays LocationInfo and LocationInfoDesc.");
    }
    instance.addProperty("LocationInformation", textArray(values));
    instance.addProperty("LocationInfoDesc", numberArray(codes));
}

} // namespace ZMV
