/*
 * Condenses devices and redundancy sets into one group status, which addProperties() publishes.
 * updateStatus() starts from ok and passes the status through worst() for one instance after
 * another; each step keeps it or makes it worse, which relies on ok, degraded and failed being in
 * ascending order. For a device, the status stored by its last manageDynamic() counts, so the
 * devices should be updated first.
 */
#include "BayCollection.h"

#include <algorithm>
#include <utility>

namespace ZMV {

BayCollection::BayCollection(Logger const& logger, std::string const& nameSpace, std::string const& className,
                             Texts const& texts)
    : Element(logger, nameSpace, className), _texts(texts)
{
}

void BayCollection::updateStatus(CmpiManagedInstanceCollection const& instances)
{
    auto status = ok;
    for (unsigned int i = 0; i < instances.size(); ++i) {
        logger().info("manageDynamic()");
        logger().info("current collection status: %d", status);
        auto const next = worst(status, *instances.getManagedInstance(i));
        if (next != status && !_firstState)
            logger().info("send collection state change indication");
        _firstState = false;
        status = next;
        logger().info("new collection status: %d", status);
    }
    // Stored only after the loop, so that no intermediate value is published. Without any
    // instances the result is ok.
    _status = status;
}

BayCollection::Status BayCollection::worst(Status status, CmpiManagedInstance& member)
{
    if (auto const* const device = dynamic_cast<BayDevice*>(&member))
        return counts(member) ? worst(status, *device) : status;
    if (auto* const set = dynamic_cast<RedundancySet*>(&member))
        return counts(member) ? worst(status, *set) : status;
    // Instances of other types leave the status as it is, just like members for which counts() is
    // false.
    return status;
}

// A bad device of a redundancy group, also one that is gone after it had failed, only degrades the whole: the group's
// own state tells when it fails.
BayCollection::Status BayCollection::worst(Status status, BayDevice const& device)
{
    bool const isBad = device.hasFailed() || device.getStatus() == BayStatus::degraded;
    // A device without a group is treated like one whose group is 0 or less: it counts on its own.
    if (device.redundancyGroup().value_or(0) > 0) {
        if (isBad || device.removedAfterFailure())
            status = std::max(status, degraded);
        logger().info("status returned by worst %s in set: %d", _texts.device, status);
        return status;
    }
    // Outside a group, a bad device counts only while it is visible. Status 3 then gives failed,
    // whereas the same device in group 1 gives just degraded.
    if (!isBad || !device.visible())
        return status;
    return device.hasFailed() ? failed : std::max(status, degraded);
}

// Lost redundancy doesn't count when the set is looked at for the first time, nor in a group that has had none since
// the provider started.
BayCollection::Status BayCollection::worst(Status status, RedundancySet& set)
{
    logger().info("firststate: %d", set.isNotYetCounted());
    logger().info("bootedNonRedundant: %d", set.isBootedNonRedundant());
    logger().info("redundancystate: %d", set.getState());
    // Both flags excuse only the lost state; a failed or degraded set counts from the first look.
    bool const lossCounts = !set.isNotYetCounted() && !set.isBootedNonRedundant();
    if (set.getState() == RedundancySet::failed)
        status = failed;
    else if (set.getState() == RedundancySet::degraded || (set.getState() == RedundancySet::lost && lossCounts))
        status = std::max(status, degraded);
    logger().info("status returned by worst redun: %d", status);
    // Cleared only after the state has been judged. A lost set that is still marked is passed over
    // in this call and counts as degraded in the next, unless it was non-redundant from the start.
    set.clearNotYetCounted();
    return status;
}

void BayCollection::addKeys(CmpiCpp::CmpiObjectPath& path)
{
    path.addKey("InstanceID", "VRT:" + className() + ":1");
}

void BayCollection::addProperties(CmpiCpp::CmpiInstance& instance)
{
    auto const [operationalStatus, text] = [this]() -> std::pair<uint16_t, char const*> {
        switch (_status) {
        case ok: return {2, _texts.ok};
        case degraded: return {3, _texts.degraded};
        default: return {6, _texts.failed};
        }
    }();
    addEach(instance, {"Caption", "ElementName"}, _texts.caption);
    instance.addProperty("GroupOperationalStatus", numberArray({operationalStatus}));
    instance.addProperty("GroupStatusDescriptions", textArray({text}));
    instance.addProperty("Description", std::string(_texts.description) + text);
}

} // namespace ZMV
