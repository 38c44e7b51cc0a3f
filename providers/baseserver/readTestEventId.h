#pragma once

#include "CmpiValues.h"
#include "Logger.h"

#include <cstdint>

namespace ZMV {

// Returns the event that the method "SendTestIndication" has to send: 101, 102 or 103. The event is the only argument
// of the method, and its name is "EventID" or "TestIndicationID". Logs any other argument and throws CmpiStatus with
// the code CMPI_RC_ERR_INVALID_PARAMETER.
uint32_t readTestEventId(CmpiCpp::CmpiArgs const& in, Logger const& logger);

} // namespace ZMV
