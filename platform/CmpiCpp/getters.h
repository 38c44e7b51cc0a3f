// Functions that read strings and values from CMPI objects.
#pragma once

#include "CmpiValues.h"

namespace ZMV::CmpiCpp {

// Returns the characters of a CMPI string, which still owns them. Returns an empty string for a null pointer.
inline char const* getText(CMPIString const* string)
{
    char const* const text = string ? string->ft->getCharPtr(string, nullptr) : nullptr;
    return text ? text : "";
}

// Returns a copy of the value with this name. If there is no such value, throws CmpiStatus with the code
// errorIfMissing instead of the getter's return code, which depends on the object manager.
template <class Getter, class Object>
CmpiData readNamedValue(Getter* getter, Object const* object, char const* name, CMPIrc errorIfMissing)
{
    try {
        return CmpiData(callCMPI(getter, object, name));
    } catch (CmpiStatus const& status) {
        if (status.getRC() != CMPI_RC_ERR_NO_SUCH_PROPERTY && status.getRC() != CMPI_RC_ERR_NOT_FOUND)
            throw;
        throw CmpiStatus(errorIfMissing, name);
    }
}

// Returns the name and a copy of the value at an index.
template <class Getter, class Object>
std::pair<std::string, CmpiData> readValueAt(Getter* getter, Object const* object, unsigned int index)
{
    CMPIString* name = nullptr;
    CMPIData const data = callCMPI(getter, object, index, &name);
    return {getText(name), CmpiData(data)};
}

} // namespace ZMV::CmpiCpp
