#pragma once

#include "cmpi.h"

#include <string>
#include <type_traits>

namespace ZMV::CmpiCpp {

// The exception that reports a failed operation. It is intentionally not derived from std::exception, so that code
// which handles other exceptions doesn't catch a status that is meant for the client.
class CmpiStatus {
public:
    explicit CmpiStatus(CMPIrc rc, std::string message = {});
    explicit CmpiStatus(int rc, std::string message = {});
    explicit CmpiStatus(CMPIStatus const& status); // releases the message of the C struct

    CMPIrc getRC() const { return _rc; }
    std::string const& getMsg() const { return _message; }
    std::string str() const; // for example, "6 ERR_NOT_FOUND: no such fan"

private:
    CMPIrc _rc;
    std::string _message;
};

// Calls a function of a CMPI function table and returns its result. Throws CmpiStatus if the function reports an error.
// Also throws CmpiStatus if `function` is null, which means that the function isn't supported. If the last parameter of
// the function is a pointer to a CMPIStatus, leave out this argument.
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

} // namespace ZMV::CmpiCpp

// The complete name of the namespace begins with ZMV, because other programs on a server may use a library with a
// namespace CmpiCpp of its own. The dynamic linker would confuse functions with the same complete name.
namespace CmpiCpp = ZMV::CmpiCpp;
