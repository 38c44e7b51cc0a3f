#pragma once

#include "CmpiValues.h"
#include "Logger.h"
#include "orbmc.h"

#include <string>

namespace ZMV {

// The text form of a location record, a key of location classes.
std::string toText(physloc_t const& location);

// Adds "LocationInformation" and "LocationInfoDesc", the parts of a location with their codes. Throws status 100 when
// the BMC can't tell them.
void addLocationInformation(CmpiCpp::CmpiInstance& instance, physloc_t const& location, Logger const& logger);

} // namespace ZMV
