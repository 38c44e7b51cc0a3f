/*
 * Combines the statuses of the included management processors into one stored status, which
 * addProperties() publishes without reading the processors again.
 */
#include "ZMV_MPCollection.h"

#include "ZMV_ManagementProcessor.h"

namespace ZMV {

void ZMV_MPCollection::addProcessor(ZMV_ManagementProcessor const& processor)
{
    // Only the pointer is kept, so the processor must outlive its use by this collection.
    _processors.push_back(&processor);
    updateStatus();
}

void ZMV_MPCollection::updateStatus()
{
    // Starting with OK means that a collection without included processors is OK, not unknown.
    _status = operationalStatus::ok;
    for (auto const* processor : _processors) {
        if (!processor->isIncluded())
            continue;
        auto const status = processor->readStatus();
        if (status != operationalStatus::unknown || processor->isNicConditionUnknown())
            _status = getWorseStatus(_status, status);
    }
}

void ZMV_MPCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    std::string const name = "Management Processor Collection";
    instance.addProperty("Description", "JQ " + name);
    addSameValue(instance, {"ElementName", "Caption"}, name);
    addGroupStatus(instance, {{_status, "Aggregate " + name + " Status: " + opstatusToString(_status)}});
}

} // namespace ZMV
