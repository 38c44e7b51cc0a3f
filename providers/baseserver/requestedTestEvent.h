#pragma once

#include "CmpiValues.h"
#include "Logger.h"

#include <cstdint>

namespace ZMV {

// The event that a client wants "SendTestIndication" to send: the only argument, named "EventID" or "TestIndicationID".
// Anything else is logged and thrown as status 4.
uint32_t requestedTestEvent(CmpiCpp::CmpiArgs const& in, Logger const& logger);

} // namespace ZMV
