#pragma once

#include "cmpi.h"

// Returns the name of a return code without its prefix, for example "ERR_NOT_FOUND". Returns null for an unknown code.
inline char const* getReturnCodeName(CMPIrc rc)
{
    switch (rc) {
#define CMPI_NAME(code)                                                                                                \
    case CMPI_RC_##code: return #code;
        CMPI_NAME(OK)
        CMPI_NAME(ERR_FAILED)
        CMPI_NAME(ERR_ACCESS_DENIED)
        CMPI_NAME(ERR_INVALID_NAMESPACE)
        CMPI_NAME(ERR_INVALID_PARAMETER)
        CMPI_NAME(ERR_INVALID_CLASS)
        CMPI_NAME(ERR_NOT_FOUND)
        CMPI_NAME(ERR_NOT_SUPPORTED)
        CMPI_NAME(ERR_CLASS_HAS_CHILDREN)
        CMPI_NAME(ERR_CLASS_HAS_INSTANCES)
        CMPI_NAME(ERR_INVALID_SUPERCLASS)
        CMPI_NAME(ERR_ALREADY_EXISTS)
        CMPI_NAME(ERR_NO_SUCH_PROPERTY)
        CMPI_NAME(ERR_TYPE_MISMATCH)
        CMPI_NAME(ERR_QUERY_LANGUAGE_NOT_SUPPORTED)
        CMPI_NAME(ERR_INVALID_QUERY)
        CMPI_NAME(ERR_METHOD_NOT_AVAILABLE)
        CMPI_NAME(ERR_METHOD_NOT_FOUND)
        CMPI_NAME(DO_NOT_UNLOAD)
        CMPI_NAME(NEVER_UNLOAD)
        CMPI_NAME(ERR_INVALID_HANDLE)
        CMPI_NAME(ERR_INVALID_DATA_TYPE)
        CMPI_NAME(ERROR_SYSTEM)
        CMPI_NAME(ERROR)
#undef CMPI_NAME
    }
    return nullptr;
}
