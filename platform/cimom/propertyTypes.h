#pragma once

#include "objects.h"

namespace cimom {

// Throws CimError with the code CMPI_RC_ERR_INVALID_DATA_TYPE if the CIM schema defines another type for the property.
// Accepts null values without a type, and properties that aren't listed in cim.properties.
void requireStandardType(std::string const& property, CMPIType type);

} // namespace cimom
