#pragma once

#include "CmpiValues.h"
#include "Logger.h"

#include <string>
#include <type_traits>

namespace ZMV {

// Rejects a request of a client: logs the reason, and throws it as a CmpiStatus.
[[noreturn]] inline void logAndThrow(Logger const& logger, CMPIrc code, std::string const& reason)
{
    logger.error("%s", reason.c_str());
    throw CmpiCpp::CmpiStatus(code, reason);
}

// Returns an argument of a CIM method. Logs an error and throws CMPI_RC_ERR_INVALID_PARAMETER if the argument is
// missing or has the wrong type. `ending` is appended to the message about a wrong type, because this message ends with
// a colon for some arguments.
template <class Value>
Value readArgument(Logger const& logger, CmpiCpp::CmpiArgs const& in, std::string const& name,
                   std::string const& method, char const* ending = "")
{
    auto const argumentText = name + " parameter in " + method + "()";
    try {
        auto const argument = in.getArg(name);
        if constexpr (std::is_same_v<Value, CmpiCpp::CmpiData>)
            return argument;
        else
            return argument.as<Value>();
    } catch (CmpiCpp::CmpiStatus const& status) {
        switch (status.getRC()) {
        case CMPI_RC_ERR_NOT_FOUND:
        case CMPI_RC_ERR_NO_SUCH_PROPERTY:
            logAndThrow(logger, CMPI_RC_ERR_INVALID_PARAMETER, name + " parameter not found in " + method + "()");
        case CMPI_RC_ERR_TYPE_MISMATCH:
        case CMPI_RC_ERR_INVALID_DATA_TYPE:
            logAndThrow(logger, CMPI_RC_ERR_INVALID_PARAMETER, "Invalid type for " + argumentText + ending);
        default:
            logAndThrow(logger, CMPI_RC_ERR_INVALID_PARAMETER,
                        "Error getting " + argumentText + ": " + status.getMsg());
        }
    }
}

} // namespace ZMV
