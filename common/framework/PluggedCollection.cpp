#include "PluggedCollection.h"

#include <algorithm>

namespace ZMV {

void PluggedCollection::updateStatus(CmpiManagedInstanceCollection const& instances)
{
    _status = ok;
    bool hasDevice = false;
    bool hasUnknownSet = false;
    for (unsigned int i = 0; i < instances.size(); ++i) {
        auto* const member = instances.getManagedInstance(i);
        if (auto const* const device = dynamic_cast<PluggedDeviceElement const*>(member)) {
            hasDevice |= device->visible();
            if (counts(*member))
                _status = std::max(_status, statusOf(*device));
        }
        if (auto* const set = dynamic_cast<RedundancySet*>(member); set && counts(*member)) {
            hasUnknownSet |= set->getState() == RedundancySet::unknown;
            _status = std::max(_status, statusOf(*set));
            set->markCounted();
        }
    }
    if (hasUnknownSet && !hasDevice) // hardly all have been pulled: the BMC is busy
        _status = std::max(_status, unknown);
}

// A bad device of a redundancy group, also one that is gone after it had failed, only degrades the whole: the group's
// own state tells when it fails.
PluggedCollection::Status PluggedCollection::statusOf(PluggedDeviceElement const& device)
{
    if (device.getStatus() == PluggedDevice::unknown)
        return unknown;
    bool const isBad = device.hasFailed() || device.getStatus() == PluggedDevice::degraded;
    if (device.redundancyGroup().value_or(0) > 0)
        return isBad || device.removedAfterFailure() ? degraded : ok;
    return !isBad ? ok : device.hasFailed() ? failed : degraded;
}

// An unknown set leaves the status to its devices: many servers never tell of redundancy.
PluggedCollection::Status PluggedCollection::statusOf(RedundancySet const& set)
{
    switch (set.getState()) {
    case RedundancySet::degraded: return degraded;
    case RedundancySet::lost: return set.lossCounts() ? degraded : ok;
    case RedundancySet::failed: return failed;
    default: return ok;
    }
}

void PluggedCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    ElementStatus const statuses[] = {{operationalStatus::ok, _texts.ok},
                                      {operationalStatus::unknown, _texts.unknown},
                                      {operationalStatus::degraded, _texts.degraded},
                                      {operationalStatus::error, _texts.failed}};
    auto const& status = statuses[_status];
    addEach(instance, {"Caption", "ElementName"}, _texts.caption);
    addGroupStatus(instance, {status});
    instance.addProperty("Description", _texts.description + status.text);
}

} // namespace ZMV
