/*
 * Counts how the executive's calls to one provider have ended and publishes the counters, with the
 * last call's duration and result, under the provider's name as key.
 */
#include "ZMV_ExecutiveStatus.h"

namespace ZMV {

void ZMV_ExecutiveStatus::recordCall(CallResult result, std::chrono::milliseconds duration)
{
    // Each comparison adds 1 or 0, so one call raises at most one counter, and CallResult::none
    // raises none.
    _succeeded += result == CallResult::succeeded;
    _failed += result == CallResult::failed;
    _threw += result == CallResult::threw;
    _lastDuration = static_cast<uint32_t>(duration.count());
    _lastResult = result;
}

void ZMV_ExecutiveStatus::addKeys(CmpiCpp::CmpiObjectPath& path) const
{
    path.addKey("ProviderName", _providerName);
}

void ZMV_ExecutiveStatus::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    // The total is derived, so it can't disagree with its parts.
    instance.addProperty("Calls", _succeeded + _failed + _threw);
    instance.addProperty("Succeeded", _succeeded);
    instance.addProperty("Failed", _failed);
    instance.addProperty("Threw", _threw);
    instance.addProperty("LastDuration", _lastDuration);
    instance.addProperty("LastResult", static_cast<uint16_t>(_lastResult));
}

} // namespace ZMV
