#include "PluggedCollection.h"

#include <algorithm>

namespace ZMV {

using enum operationalStatus;

namespace {

// A bad device of a redundancy group, also one that is gone after it had failed, only degrades the whole: the group's
// own state tells when it fails.
operationalStatus statusOf(PluggedDeviceElement const& device)
{
    if (device.getStatus() == PluggedDevice::unknown)
        return unknown;
    bool const isBad = device.hasFailed() || device.getStatus() == PluggedDevice::degraded;
    if (device.redundancyGroup().value_or(0) > 0)
        return isBad || device.wasRemovedAfterFailure() ? degraded : ok;
    return !isBad ? ok : device.hasFailed() ? error : degraded;
}

// A set that has never told leaves the status to its devices: many servers don't tell of redundancy.
operationalStatus statusOf(RedundancySet const& set)
{
    switch (set.getState()) {
    case RedundancySet::degraded: return degraded;
    case RedundancySet::lost: return set.affectsStatusWhenLost() ? degraded : ok;
    case RedundancySet::failed: return error;
    default: return set.hasStoppedResponding() ? unknown : ok;
    }
}

} // namespace

void PluggedCollection::updateStatus(CmpiManagedInstanceCollection const& instances)
{
    _status = ok;
    bool hasDevice = false;
    bool hasUnknownSet = false;
    for (unsigned int i = 0; i < instances.size(); ++i) {
        auto* const member = instances.getManagedInstance(i);
        if (auto const* const device = dynamic_cast<PluggedDeviceElement const*>(member)) {
            hasDevice |= device->visible();
            if (affectsStatus(*member))
                _status = getWorseStatus(_status, statusOf(*device));
        }
        if (auto* const set = dynamic_cast<RedundancySet*>(member); set && affectsStatus(*member)) {
            hasUnknownSet |= set->getState() == RedundancySet::unknown;
            _status = getWorseStatus(_status, statusOf(*set));
            set->markIncludedInStatus();
        }
    }
    if (hasUnknownSet && !hasDevice) // hardly all have been pulled: the BMC is busy
        _status = getWorseStatus(_status, unknown);
}

void PluggedCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    ElementStatus const statuses[] = {
        {ok, _texts.ok}, {unknown, _texts.unknown}, {degraded, _texts.degraded}, {error, _texts.failed}};
    auto const& status = *std::ranges::find(statuses, _status, &ElementStatus::status);
    addSameValue(instance, {"Caption", "ElementName"}, _texts.caption);
    addGroupStatus(instance, {status});
    instance.addProperty("Description", _texts.description + status.text);
}

} // namespace ZMV
