#include "readTestEventId.h"

#include "requestErrors.h"

using namespace CmpiCpp;

namespace ZMV {

uint32_t readTestEventId(CmpiArgs const& in, Logger const& logger)
{
    if (in.getArgCount() != 1) {
        logger.error("Incorrect number of arguments in SendTestEvent()");
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
    }
    auto const* const name = CmpiName(in.getArgAt(0).first) == "EventID" ? "EventID" : "TestIndicationID";
    auto const event = readArgument<uint32_t>(logger, in, name, "SendTestEvent");
    if (event < 101 || event > 103)
        logAndThrow(logger, CMPI_RC_ERR_INVALID_PARAMETER, "Invalid value for EventID parameter in SendTestEvent()");
    return event;
}

} // namespace ZMV
