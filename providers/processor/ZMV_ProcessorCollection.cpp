#include "ZMV_ProcessorCollection.h"

#include <algorithm>

namespace ZMV {

void ZMV_ProcessorCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    std::vector<ElementStatus> statuses = {{operationalStatus::ok, "OK"}};
    for (auto const& processor : _processors)
        statuses.push_back({processor->status(), opstatusToString(processor->status())});
    statuses.front() = *std::ranges::max_element(statuses, {}, [](auto const& each) { return badnessOf(each.status); });

    instance.addProperty("Caption", "Processor Package Collection");
    instance.addProperty("ElementName", getClassName().str());
    instance.addProperty("Description", "A collection of processor packages with group aggregate status");
    addGroupStatus(instance, statuses);
}

} // namespace ZMV
