/*
 * Reduces the conditions of all adapters to one status and publishes it with a matching text. The
 * search starts from OK only if the list holds as many adapters as were counted, and then takes in
 * the overall condition of each listed adapter, unless that is undefined. Nothing is cached: each
 * call of addProperties() computes the status again from the shared adapter list.
 */
#include "ZMV_SASStorageSpecificCollection.h"

namespace ZMV {

namespace {

char const* describeStatus(operationalStatus status)
{
    switch (status) {
    case operationalStatus::error:
        return "One or more SAS HBA failures or logical drive failures have occurred, or one or more storage "
               "enclosures are in critical condition.";
    case operationalStatus::degraded:
        return "One or more SAS HBAs, physical drives, logical drives, or storage enclosures are in degraded "
               "condition.";
    case operationalStatus::unknown:
        return "One or more SAS HBAs, physical drives, logical drives, or storage enclosures are in unknown condition.";
    // Also reached by a status without a case of its own, so a new status that isn't healthy needs
    // a case above.
    default: return "SAS HBA controllers and the attached storage are operating properly.";
    }
}

} // namespace

operationalStatus ZMV_SASStorageSpecificCollection::getWorstStatus() const
{
    auto const& controllers = _adapters.controllerCount.lastKnown();
    auto const& hbas = _adapters.hbaList;
    // An adapter that can't be opened is included in controllerCount, but not in hbaList.
    bool const isComplete = controllers && hbas.size() == *controllers;
    // With a count of 2 and one listed adapter, or with an unknown count, the search doesn't start
    // from OK.
    auto worst = isComplete ? operationalStatus::ok : operationalStatus::unknown;
    for (auto const& hba : hbas) {
        // Ignore an adapter that responds, but reports an undefined status.
        bool const hasUndefinedStatus = !hba.hasUnreadableParts() && hba.overallCondition == SasCondition::other;
        if (!hasUndefinedStatus)
            worst = getWorseStatus(worst, toOperationalStatus(hba.overallCondition));
    }
    return worst;
}

void ZMV_SASStorageSpecificCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"Caption", "ElementName"}, "SAS HBA Consolidated Status");
    instance.addProperty("Description", "A consolidated OperationalStatus for all JQSAS_ArraySystem instances");
    // Computed once, so that the status and its text can't disagree.
    auto const worst = getWorstStatus();
    addGroupStatus(instance, {{worst, describeStatus(worst)}});
}

} // namespace ZMV
