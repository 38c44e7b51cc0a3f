#pragma once

#include "CmpiValues.h"
#include "LocationText.h"
#include "Logger.h"

#include <string>
#include <vector>

namespace ZMV {

// The parts of a location with the codes of their kinds. Throws status 100 when the BMC can't tell them.
struct LocationInformation {
    std::vector<std::string> values;
    std::vector<unsigned short> kinds;
};
LocationInformation readLocationInformation(physloc_t const& location, Logger const& logger);

// They are "LocationInformation" and "LocationInfoDesc".
void addLocationInformation(CmpiCpp::CmpiInstance& instance, LocationInformation const& information);
void addLocationInformation(CmpiCpp::CmpiInstance& instance, physloc_t const& location, Logger const& logger);

} // namespace ZMV
