#pragma once

#include "CmpiValues.h"
#include "Logger.h"

#include <cstdint>

namespace ZMV {

// Returns the number of the test event that a client has passed to the method "SendTestIndication": 101, 102 or 103.
// The method must have exactly one argument, with the name "EventID" or "TestIndicationID". If the arguments are
// invalid, logs an error and throws CmpiStatus with the code CMPI_RC_ERR_INVALID_PARAMETER.
uint32_t readTestEventId(CmpiCpp::CmpiArgs const& in, Logger const& logger);

} // namespace ZMV
