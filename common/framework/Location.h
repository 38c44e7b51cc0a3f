#pragma once

#include "CmpiValues.h"
#include "LocationText.h"
#include "Logger.h"

#include <string>
#include <vector>

namespace ZMV {

// The numbers that describe a location, for example the number of a slot and the number of a cabinet.
struct LocationInformation {
    std::vector<std::string> values;
    std::vector<unsigned short> kinds; // CIM codes that show what each number belongs to, for example a slot
};
// Converts a location to numbers. Throws CMPI_RC_ERROR_SYSTEM if the location is in a cell or a blade, and the BMC
// hasn't reported yet whether the server has cells or blades.
LocationInformation readLocationInformation(physloc_t const& location, Logger const& logger);

// Adds the properties "LocationInformation" and "LocationInfoDesc".
void addLocationInformation(CmpiCpp::CmpiInstance& instance, LocationInformation const& information);
// Calls readLocationInformation() and adds the result. Throws the same exception as readLocationInformation().
void addLocationInformation(CmpiCpp::CmpiInstance& instance, physloc_t const& location, Logger const& logger);

} // namespace ZMV
