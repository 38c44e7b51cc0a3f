#include "ZMV_SASStorageSpecificCollection.h"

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
    default: return "SAS HBA controllers and the attached storage are operating properly.";
    }
}

} // namespace

void ZMV_SASStorageSpecificCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto worst = operationalStatus::ok;
    for (auto const& hba : _hbas)
        worst = updateWorst(worst, statusOf(hba.overallCondition));
    addEach(instance, {"Caption", "ElementName"}, "SAS HBA Consolidated Status");
    instance.addProperty("Description", "A consolidated OperationalStatus for all JQSAS_ArraySystem instances");
    addGroupStatus(instance, {{worst, describe(worst)}});
}

} // namespace ZMV
