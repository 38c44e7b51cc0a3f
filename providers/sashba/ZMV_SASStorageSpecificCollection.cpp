#include "ZMV_SASStorageSpecificCollection.h"

#include <algorithm>

namespace ZMV {

namespace {

char const* describe(operationalStatus status)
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
    default: return "SAS HBA controllers and the attached storage are operating properly.";
    }
}

} // namespace

// One that can't be opened has no record.
operationalStatus ZMV_SASStorageSpecificCollection::status() const
{
    auto const& hbas = _adapters.hbaList;
    auto const isAny = [&](SasCondition condition) {
        return std::ranges::find(hbas, condition, &SasHbaRecord::overallCondition) != hbas.end();
    };
    if (isAny(SasCondition::failed))
        return operationalStatus::error;
    if (isAny(SasCondition::degraded))
        return operationalStatus::degraded;
    return isAny(SasCondition::other) || hbas.size() < _adapters.controllers ? operationalStatus::unknown
                                                                             : operationalStatus::ok;
}

void ZMV_SASStorageSpecificCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addEach(instance, {"Caption", "ElementName"}, "SAS HBA Consolidated Status");
    instance.addProperty("Description", "A consolidated OperationalStatus for all JQSAS_ArraySystem instances");
    auto const worst = status();
    addGroupStatus(instance, {{worst, describe(worst)}});
}

} // namespace ZMV
