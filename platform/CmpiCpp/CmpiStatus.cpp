#include "CmpiStatus.h"

#include <utility>

namespace CmpiCpp {

namespace {

char const* nameOf(CMPIrc rc)
{
    switch (rc) {
#define CMPICPP_NAME(code)                                                                                             \
    case CMPI_RC_##code: return #code;
        CMPICPP_NAME(OK)
        CMPICPP_NAME(ERR_FAILED)
        CMPICPP_NAME(ERR_ACCESS_DENIED)
        CMPICPP_NAME(ERR_INVALID_NAMESPACE)
        CMPICPP_NAME(ERR_INVALID_PARAMETER)
        CMPICPP_NAME(ERR_INVALID_CLASS)
        CMPICPP_NAME(ERR_NOT_FOUND)
        CMPICPP_NAME(ERR_NOT_SUPPORTED)
        CMPICPP_NAME(ERR_CLASS_HAS_CHILDREN)
        CMPICPP_NAME(ERR_CLASS_HAS_INSTANCES)
        CMPICPP_NAME(ERR_INVALID_SUPERCLASS)
        CMPICPP_NAME(ERR_ALREADY_EXISTS)
        CMPICPP_NAME(ERR_NO_SUCH_PROPERTY)
        CMPICPP_NAME(ERR_TYPE_MISMATCH)
        CMPICPP_NAME(ERR_QUERY_LANGUAGE_NOT_SUPPORTED)
        CMPICPP_NAME(ERR_INVALID_QUERY)
        CMPICPP_NAME(ERR_METHOD_NOT_AVAILABLE)
        CMPICPP_NAME(ERR_METHOD_NOT_FOUND)
        CMPICPP_NAME(DO_NOT_UNLOAD)
        CMPICPP_NAME(NEVER_UNLOAD)
        CMPICPP_NAME(ERR_INVALID_HANDLE)
        CMPICPP_NAME(ERR_INVALID_DATA_TYPE)
        CMPICPP_NAME(ERROR_SYSTEM)
        CMPICPP_NAME(ERROR)
#undef CMPICPP_NAME
    }
    return "unknown";
}

std::string takeText(CMPIString* message)
{
    if (!message)
        return {};
    std::string text = message->ft->getCharPtr(message, nullptr);
    message->ft->release(message);
    return text;
}

} // namespace

CmpiStatus::CmpiStatus(CMPIrc rc, std::string message) : _rc(rc), _message(std::move(message)) {}

CmpiStatus::CmpiStatus(int rc, std::string message) : CmpiStatus(static_cast<CMPIrc>(rc), std::move(message)) {}

CmpiStatus::CmpiStatus(CMPIStatus const& status) : CmpiStatus(status.rc, takeText(status.msg)) {}

std::string CmpiStatus::str() const
{
    return std::to_string(_rc) + " " + nameOf(_rc) + (_message.empty() ? "" : ": " + _message);
}

} // namespace CmpiCpp
