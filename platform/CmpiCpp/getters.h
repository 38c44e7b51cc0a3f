// Functions that read strings and values from CMPI objects.
#pragma once

#include "CmpiValues.h"

namespace CmpiCpp {

// Returns a text that is owned by the string. Returns an empty text if the string is null.
inline char const* getText(CMPIString const* string)
{
    char const* const text = string ? string->ft->getCharPtr(string, nullptr) : nullptr;
    return text ? text : "";
}

// Returns a copy of the value with this name. Throws CmpiStatus with the code errorIfMissing if there is none. Object
// managers use different codes in this case, so their code is replaced.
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

} // namespace CmpiCpp
