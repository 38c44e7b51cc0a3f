#include "requestedTestEvent.h"

#include <optional>
#include <string>

using namespace CmpiCpp;

namespace ZMV {

namespace {

[[noreturn]] void refuse(std::string const& reason, Logger const& logger)
{
    logger.error("%s", reason.c_str());
    throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, reason);
}

// Nothing when there is no argument of that name.
std::optional<uint32_t> numberArgument(CmpiArgs const& in, std::string const& name, Logger const& logger)
{
    try {
        return in.getArg(name).as<uint32_t>();
    } catch (CmpiStatus const& status) {
        switch (status.getRC()) {
        case CMPI_RC_ERR_NOT_FOUND:
        case CMPI_RC_ERR_NO_SUCH_PROPERTY: return std::nullopt;
        case CMPI_RC_ERR_TYPE_MISMATCH:
        case CMPI_RC_ERR_INVALID_DATA_TYPE:
            refuse("Invalid type for " + name + " parameter in SendTestEvent()", logger);
        default: refuse("Error getting " + name + " parameter in SendTestEvent(): " + status.getMsg(), logger);
        }
    }
}

} // namespace

uint32_t requestedTestEvent(CmpiArgs const& in, Logger const& logger)
{
    if (in.getArgCount() != 1) {
        logger.error("Incorrect number of arguments in SendTestEvent()");
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
    }
    auto event = numberArgument(in, "EventID", logger);
    if (!event)
        event = numberArgument(in, "TestIndicationID", logger);
    if (!event)
        refuse("TestIndicationID parameter not found in SendTestEvent()", logger);
    if (*event < 101 || *event > 103)
        refuse("Invalid value for EventID parameter in SendTestEvent()", logger);
    return *event;
}

} // namespace ZMV
