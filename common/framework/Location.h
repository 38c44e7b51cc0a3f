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
    // For each of the values, the CIM code for the kind of part that has this number. For example, 3 stands for a PCI
    // slot.
    std::vector<unsigned short> kinds;
};
// Converts a location to numbers. Throws CMPI_RC_ERROR_SYSTEM if the location contains the number of a cell or blade,
// but the BMC hasn't reported yet which of the two the number refers to.
LocationInformation readLocationInformation(physloc_t const& location, Logger const& logger);

// Adds the properties "LocationInformation" and "LocationInfoDesc".
void addLocationInformation(CmpiCpp::CmpiInstance& instance, LocationInformation const& information);
// Calls readLocationInformation() and adds the result. Throws the same exception as readLocationInformation().
void addLocationInformation(CmpiCpp::CmpiInstance& instance, physloc_t const& location, Logger const& logger);

} // namespace ZMV
