// How the value classes read what the getters of the C tables return; it belongs to the object asked.
#pragma once

#include "CmpiValues.h"

namespace CmpiCpp {

inline char const* textOf(CMPIString const* string)
{
    char const* const text = string ? string->ft->getCharPtr(string, nullptr) : nullptr;
    return text ? text : "";
}

// Object managers don't agree on the code for an absent value, so the caller names it.
template <class Getter, class Object>
CmpiData readNamed(Getter* getter, Object const* object, char const* name, CMPIrc whenAbsent)
{
    try {
        return CmpiData(callCMPI(getter, object, name));
    } catch (CmpiStatus const& status) {
        if (status.getRC() != CMPI_RC_ERR_NO_SUCH_PROPERTY && status.getRC() != CMPI_RC_ERR_NOT_FOUND)
            throw;
        throw CmpiStatus(whenAbsent, name);
    }
}

template <class Getter, class Object>
std::pair<std::string, CmpiData> readAt(Getter* getter, Object const* object, unsigned int index)
{
    CMPIString* name = nullptr;
    CMPIData const data = callCMPI(getter, object, index, &name);
    return {textOf(name), CmpiData(data)};
}

} // namespace CmpiCpp
