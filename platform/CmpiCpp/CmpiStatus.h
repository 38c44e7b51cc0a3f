#pragma once

#include "cmpi.h"

#include <string>
#include <type_traits>

namespace CmpiCpp {

// The outcome of a failed operation, thrown by value. Deliberately no std::exception: code that catches those must not
// swallow a status on its way to the client.
class CmpiStatus {
public:
    explicit CmpiStatus(CMPIrc rc, std::string message = {});
    explicit CmpiStatus(int rc, std::string message = {});
    explicit CmpiStatus(CMPIStatus const& status); // takes over the message

    CMPIrc getRC() const { return _rc; }
    std::string const& getMsg() const { return _message; }
    std::string str() const; // code, its name and the message

private:
    CMPIrc _rc;
    std::string _message;
};

// Calls a function of the C tables and gives its result back; a failure that it reports is thrown.
template <class Function, class... Arguments>
auto callCMPI(Function* function, Arguments... arguments)
{
    if (!function)
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED);
    if constexpr (std::is_invocable_v<Function*, Arguments...>) {
        CMPIStatus const status = function(arguments...);
        if (status.rc != CMPI_RC_OK)
            throw CmpiStatus(status);
    } else {
        CMPIStatus status = {};
        auto const result = function(arguments..., &status);
        if (status.rc != CMPI_RC_OK)
            throw CmpiStatus(status);
        return result;
    }
}

} // namespace CmpiCpp
