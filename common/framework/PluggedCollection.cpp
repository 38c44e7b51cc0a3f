#include "PluggedCollection.h"

#include <algorithm>

namespace ZMV {

void PluggedCollection::updateStatus(CmpiManagedInstanceCollection const& instances)
{
    _status = ok;
    for (unsigned int i = 0; i < instances.size(); ++i)
        _status = worst(_status, *instances.getManagedInstance(i));
}

PluggedCollection::Status PluggedCollection::worst(Status status, CmpiManagedInstance& member) const
{
    // A bad device of a redundancy group, also one that is gone after it had failed, only degrades the whole: the
    // group's own state tells when it fails.
    if (auto const* const device = dynamic_cast<PluggedDeviceElement const*>(&member)) {
        if (!counts(member))
            return status;
        bool const isBad = device->hasFailed() || device->getStatus() == PluggedDevice::degraded;
        if (device->redundancyGroup().value_or(0) > 0)
            return isBad || device->removedAfterFailure() ? std::max(status, degraded) : status;
        if (!isBad || !device->visible())
            return status;
        return device->hasFailed() ? failed : std::max(status, degraded);
    }
    if (auto* const set = dynamic_cast<RedundancySet*>(&member); set && counts(member)) {
        bool const lost = set->lossCounts() && set->getState() == RedundancySet::lost;
        if (set->getState() == RedundancySet::failed)
            return failed;
        return lost || set->getState() == RedundancySet::degraded ? std::max(status, degraded) : status;
    }
    return status;
}

void PluggedCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const status = _status == ok         ? ElementStatus{operationalStatus::ok, _texts.ok}
                        : _status == degraded ? ElementStatus{operationalStatus::degraded, _texts.degraded}
                                              : ElementStatus{operationalStatus::error, _texts.failed};
    addEach(instance, {"Caption", "ElementName"}, _texts.caption);
    addGroupStatus(instance, {status});
    instance.addProperty("Description", _texts.description + status.text);
}

} // namespace ZMV
