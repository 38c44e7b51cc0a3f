#include "ZMV_ProcessorCollection.h"

#include <algorithm>

namespace ZMV {

namespace {

// A processor of which nothing is known is worse than one that is well.
auto severityOf(ElementStatus const& status)
{
    using enum operationalStatus;
    constexpr operationalStatus fromGoodToBad[] = {ok, unknown, stopped, degraded, predictedFailure, error};
    return std::ranges::find(fromGoodToBad, status.status) - fromGoodToBad;
}

} // namespace

void ZMV_ProcessorCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    std::vector<ElementStatus> statuses = {{operationalStatus::ok, "OK"}};
    for (auto const& processor : _processors)
        statuses.push_back({processor->status(), opstatusToString(processor->status())});
    statuses.front() = *std::ranges::max_element(statuses, {}, severityOf);

    instance.addProperty("Caption", "Processor Package Collection");
    instance.addProperty("ElementName", getClassName().str());
    instance.addProperty("Description", "A collection of processor packages with group aggregate status");
    addGroupStatus(instance, statuses);
}

} // namespace ZMV
