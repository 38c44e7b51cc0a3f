#include "PluggedCollection.h"

#include <algorithm>

namespace ZMV {

using enum operationalStatus;

namespace {

// Returns the status that the collection would have if it contained only this device. If a device in a redundancy group
// fails, this status is only "degraded". It stays "degraded" after the failed device has been removed. If the complete
// group fails, the status "error" comes from the redundancy set of the group.
operationalStatus getStatusContribution(PluggedDeviceElement const& device)
{
    if (device.getStatus() == PluggedDevice::unknown)
        return unknown;
    bool const isBad = device.hasFailed() || device.getStatus() == PluggedDevice::degraded;
    if (device.getRedundancyGroup().value_or(0) > 0)
        return isBad || device.wasRemovedAfterFailure() ? degraded : ok;
    return !isBad ? ok : device.hasFailed() ? error : degraded;
}

// Returns the status that the collection would have if it contained only this redundancy set. If the state of the set
// has never been known, the status is OK, because many servers don't report the state of redundancy sets. If the
// redundancy is lost, the status is OK or "degraded" (see RedundancySet::affectsStatusWhenLost()).
operationalStatus getStatusContribution(RedundancySet const& set)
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
                _status = getWorseStatus(_status, getStatusContribution(*device));
        }
        if (auto* const set = dynamic_cast<RedundancySet*>(member); set && affectsStatus(*member)) {
            hasUnknownSet |= set->getState() == RedundancySet::unknown;
            _status = getWorseStatus(_status, getStatusContribution(*set));
            set->markIncludedInStatus();
        }
    }
    // If all devices seem to be missing and the state of a redundancy set is unknown, the devices are probably present,
    // but the BMC is too busy to respond.
    if (hasUnknownSet && !hasDevice)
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
