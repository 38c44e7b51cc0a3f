/*
 * Builds the exception CmpiStatus from a return code or from a C status struct, and formats it as
 * text.
 */
#include "CmpiStatus.h"

#include "cmpiNames.h"

#include <utility>

namespace ZMV::CmpiCpp {

namespace {

// Copies the text of a message, and releases the message.
std::string takeText(CMPIString* message)
{
    if (!message)
        return {};
    std::string text = message->ft->getCharPtr(message, nullptr);
    // The caller's struct still holds this pointer afterwards, so a struct with a message must be
    // converted only once.
    message->ft->release(message);
    return text;
}

} // namespace

CmpiStatus::CmpiStatus(CMPIrc rc, std::string message) : _rc(rc), _message(std::move(message)) {}

CmpiStatus::CmpiStatus(int rc, std::string message) : CmpiStatus(static_cast<CMPIrc>(rc), std::move(message)) {}

CmpiStatus::CmpiStatus(CMPIStatus const& status) : CmpiStatus(status.rc, takeText(status.msg)) {}

std::string CmpiStatus::str() const
{
    auto const* const name = getReturnCodeName(_rc);
    // Without a message, the colon is left out too, as in "6 ERR_NOT_FOUND".
    return std::to_string(_rc) + " " + (name ? name : "unknown") + (_message.empty() ? "" : ": " + _message);
}

} // namespace ZMV::CmpiCpp
