/*
 * Turns a hardware location into two parallel arrays and adds them to a CMPI instance. The
 * overload that takes a physloc_t converts first and then calls the other one, so a failed
 * conversion throws before the instance has changed.
 */
#include "Location.h"

#include "Properties.h"
#include "ZMVPhysloc.h"

namespace ZMV {

LocationInformation readLocationInformation(physloc_t const& location, Logger const& logger)
{
    LocationInformation information;
    if (ZMVPhysloc::createLocationInfoVectors(location, &information.values, &information.kinds) != 0) {
        logger.error("lengths do not match for indexed arrays LocationInfo and LocationInfoDesc.");
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM,
                                  "lengths do not match for indexed arrays LocationInfo and LocationInfoDesc.");
    }
    return information;
}

void addLocationInformation(CmpiCpp::CmpiInstance& instance, LocationInformation const& information)
{
    // The two arrays belong together: the kind at index i describes the value at index i.
    instance.addProperty("LocationInformation", makeStringArray(information.values));
    instance.addProperty("LocationInfoDesc", makeUint16Array(information.kinds));
}

void addLocationInformation(CmpiCpp::CmpiInstance& instance, physloc_t const& location, Logger const& logger)
{
    addLocationInformation(instance, readLocationInformation(location, logger));
}

} // namespace ZMV
