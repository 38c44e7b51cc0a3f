/*
 * Condenses the statuses of all published array systems into one status for the collection. Each
 * pass calls updateStatus(), which scans the provider's instances and stores the result;
 * addProperties() later turns that stored value into a number and a sentence for clients.
 */
#include "ZMV_VZStorageSpecificCollection.h"

#include "ZMV_VZArraySystem.h"

namespace ZMV {

namespace {

char const* describeStatus(operationalStatus status)
{
    switch (status) {
    case operationalStatus::ok: return "Storage Arrays are operating properly";
    case operationalStatus::unknown:
        return "One or more of the Array Controllers, the Storage Enclosures, the physical drives or the logical "
               "drives are in unknown condition";
    case operationalStatus::degraded:
        return "One or more of the Array Controllers are not OK but not failed, one or more of the Storage Enclosures "
               "are not OK but not failed, one or more of the physical drives are not OK or one or more of the logical "
               "drives are not OK but not failed";
    // Also covers `error`, which updateStatus() substitutes for some unknown controllers.
    default:
        return "One or more of the Array Controllers have failed, one or more of the Storage Enclosures have failed, "
               "one or more of the logical drives have failed";
    }
}

} // namespace

void ZMV_VZStorageSpecificCollection::updateStatus(CmpiManagedInstanceCollection const& instances,
                                                   bool areAllControllersPublished)
{
    using enum operationalStatus;
    // This starting value is the final result if the loop finds no array system.
    auto worst = areAllControllersPublished ? ok : unknown;
    // Becomes false, which hides the collection, only if the search is complete and the loop finds
    // no array system.
    _mayHaveControllers = !areAllControllersPublished;
    for (unsigned int i = 0; i < instances.size(); ++i) {
        auto const* const system = dynamic_cast<ZMV_VZArraySystem const*>(instances.getManagedInstance(i));
        if (!system)
            continue;
        _mayHaveControllers = true;
        // An unknown status counts as an error only once the state is completely known; while data
        // is still missing, it stays unknown.
        worst = getWorseStatus(
            worst, system->getStatus() == unknown && system->isStateCompletelyKnown() ? error : system->getStatus());
    }
    // Compared before the assignment below, so passes that repeat a status log nothing.
    if (worst != _status)
        _logger.info("Controller Operational Status change, Old: %d New: %d", static_cast<int>(_status),
                     static_cast<int>(worst));
    _status = worst;
}

void ZMV_VZStorageSpecificCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "Description", "ElementName"}, "Storage Array Consolidated Status");
    addGroupStatus(instance, {{_status, describeStatus(_status)}});
}

} // namespace ZMV
