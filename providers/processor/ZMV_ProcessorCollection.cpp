#include "ZMV_ProcessorCollection.h"

namespace ZMV {

void ZMV_ProcessorCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto worst = operationalStatus::ok;
    std::vector<ElementStatus> statuses(1);
    for (auto const& processor : _processors) {
        worst = getWorseStatus(worst, processor->getStatus());
        statuses.push_back({processor->getStatus(), opstatusToString(processor->getStatus())});
    }
    statuses.front() = {worst, opstatusToString(worst)};

    instance.addProperty("Caption", "Processor Package Collection");
    instance.addProperty("ElementName", getClassName().str());
    instance.addProperty("Description", "A collection of processor packages with group aggregate status");
    addGroupStatus(instance, statuses);
}

} // namespace ZMV
