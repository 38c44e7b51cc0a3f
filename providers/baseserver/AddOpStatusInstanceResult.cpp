#include "AddOpStatusInstanceResult.h"

#include "Properties.h"

#include <algorithm>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Returns the status of the complete server: the worst status of all areas, simplified to OK, degraded or error. If the
// result would be OK, but the status of an area is unknown or the monitoring is incomplete, returns unknown instead.
operationalStatus combineStatuses(PostedStatuses const& postedStatuses, bool isMonitoringComplete)
{
    auto worst = operationalStatus::ok;
    for (auto const& [className, status] : postedStatuses)
        worst = updateWorst(worst, opstatusFromUint16(status.value));
    switch (worst) {
    case operationalStatus::nonRecoverableError: return operationalStatus::error;
    case operationalStatus::stopped: return operationalStatus::degraded;
    case operationalStatus::ok: {
        bool const hasUnknownStatus =
            std::ranges::any_of(postedStatuses, [](auto const& posted) { return posted.second.value == 0; });
        return isMonitoringComplete && !hasUnknownStatus ? operationalStatus::ok : operationalStatus::unknown;
    }
    default: return worst;
    }
}

std::string makeStatusDescription(operationalStatus serverStatus)
{
    auto const text = opstatusToString(serverStatus);
    if (serverStatus == operationalStatus::ok)
        return text;
    return "One or more of the subsystems that make up this computer system have an Operational status value of " +
           text;
}

// Converts the status of the server to the text that CIM defines for the property "Status".
char const* getStatusText(operationalStatus serverStatus)
{
    switch (serverStatus) {
    case operationalStatus::ok: return "OK";
    case operationalStatus::error: return "Error";
    case operationalStatus::unknown: return "Unknown";
    default: return "Degraded";
    }
}

// Returns a new instance with the same path and properties. Don't use the copy constructor instead: some object
// managers crash if an array property is added to a cloned instance.
CmpiInstance rebuild(CmpiInstance const& instance)
{
    auto result = makeCmpiInstance(ZMVUtil::broker(), instance.getPath());
    for (unsigned int i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        result.addProperty(name, value);
    }
    return result;
}

} // namespace

void AddOpStatusInstanceResult::deliver(CmpiInstance const& instance)
{
    if (instance.getClassName() != computerSystemClass) {
        _result.deliver(instance);
        return;
    }
    auto const serverStatus = combineStatuses(_postedStatuses, _isMonitoringComplete);
    std::vector<uint16_t> statuses = {static_cast<uint16_t>(serverStatus)};
    std::vector<std::string> classNames = {computerSystemClass};
    std::vector<std::string> descriptions = {makeStatusDescription(serverStatus)};
    for (auto const& [className, status] : _postedStatuses) {
        statuses.push_back(status.value);
        classNames.push_back(className);
        descriptions.push_back(opstatusToString(opstatusFromUint16(status.value)));
    }

    auto completed = rebuild(instance);
    completed.addProperty("OperationalStatus", makeUint16Array(statuses));
    completed.addProperty("OperationalStatusClassNames", makeStringArray(classNames));
    completed.addProperty("StatusDescriptions", makeStringArray(descriptions));
    completed.addProperty("HealthState",
                          _postedStatuses.empty() ? uint16_t{0} : ZMVUtil::opstatusToHealthState(serverStatus));
    completed.addProperty("Status", getStatusText(serverStatus));
    _result.deliver(completed);
}

} // namespace ZMV
