#include "AddOpStatusInstanceResult.h"

#include "Properties.h"

#include <algorithm>
#include <ctime>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// OK, degraded or error, or unknown when nothing is worse than a subsystem that can't be found or can't tell how it is.
operationalStatus consolidate(ClassStatus const& posted, bool areAllFound)
{
    auto worst = operationalStatus::ok;
    for (auto const& [className, status] : posted)
        worst = updateWorst(worst, opstatusFromUint16(status));
    switch (worst) {
    case operationalStatus::nonRecoverableError: return operationalStatus::error;
    case operationalStatus::stopped: return operationalStatus::degraded;
    case operationalStatus::ok: {
        bool const isSilent = std::ranges::any_of(posted, [](auto const& each) { return each.second == 0; });
        return areAllFound && !isSilent ? operationalStatus::ok : operationalStatus::unknown;
    }
    default: return worst;
    }
}

std::string describe(operationalStatus consolidated)
{
    auto const text = opstatusToString(consolidated);
    if (consolidated == operationalStatus::ok)
        return text;
    return "One or more of the subsystems that make up this computer system have an Operational status value of " +
           text;
}

char const* statusText(operationalStatus consolidated)
{
    switch (consolidated) {
    case operationalStatus::ok: return "OK";
    case operationalStatus::error: return "Error";
    case operationalStatus::unknown: return "Unknown";
    default: return "Degraded";
    }
}

} // namespace

void AddOpStatusInstanceResult::deliver(CmpiInstance const& instance)
{
    if (instance.getClassName() != computerSystemClass) {
        _result.deliver(instance);
        return;
    }
    auto const consolidated = consolidate(_posted, _areAllFound);
    std::vector<uint16_t> statuses = {static_cast<uint16_t>(consolidated)};
    std::vector<std::string> classNames = {computerSystemClass};
    std::vector<std::string> descriptions = {describe(consolidated)};
    for (auto const& [className, status] : _posted) {
        statuses.push_back(status);
        classNames.push_back(className);
        descriptions.push_back(opstatusToString(opstatusFromUint16(status)));
    }

    auto completed = instance;
    completed.addProperty("OperationalStatus", makeUint16Array(statuses));
    completed.addProperty("OperationalStatusClassNames", makeStringArray(classNames));
    completed.addProperty("StatusDescriptions", makeStringArray(descriptions));
    completed.addProperty("HealthState", _posted.empty() ? uint16_t{0} : ZMVUtil::opstatusToHealthState(consolidated));
    completed.addProperty("Status", statusText(consolidated));
    completed.addProperty("TimeOfLastStateChange", makeCmpiDateTime(ZMVUtil::broker(), time_t{0})); // nobody keeps it
    _result.deliver(completed);
}

} // namespace ZMV
