#pragma once

#include "CmpiValues.h"
#include "LocationText.h"
#include "Logger.h"

#include <string>
#include <vector>

namespace ZMV {

// The numbers that a location consists of, for example the number of a slot.
struct LocationInformation {
    std::vector<std::string> values;
    std::vector<unsigned short> kinds; // codes that show what the numbers belong to, for example a slot or a cabinet
};
// Throws CMPI_RC_ERROR_SYSTEM if the BMC hasn't reported yet whether the server has cells or blades.
LocationInformation readLocationInformation(physloc_t const& location, Logger const& logger);

// These functions add the properties "LocationInformation" and "LocationInfoDesc". The second one reads the information
// first, and throws the same exception as readLocationInformation().
void addLocationInformation(CmpiCpp::CmpiInstance& instance, LocationInformation const& information);
void addLocationInformation(CmpiCpp::CmpiInstance& instance, physloc_t const& location, Logger const& logger);

} // namespace ZMV
