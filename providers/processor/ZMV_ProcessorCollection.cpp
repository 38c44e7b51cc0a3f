#include "ZMV_ProcessorCollection.h"

#include <algorithm>

namespace ZMV {

namespace {

// A processor of which nothing is known is worse than one that is well.
auto severityOf(operationalStatus status)
{
    using enum operationalStatus;
    constexpr operationalStatus fromGoodToBad[] = {ok, unknown, stopped, degraded, predictedFailure, error};
    return std::ranges::find(fromGoodToBad, status) - fromGoodToBad;
}

} // namespace

void ZMV_ProcessorCollection::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    std::vector statuses = {operationalStatus::ok};
    for (auto const& processor : _processors)
        statuses.push_back(processor->status());
    statuses.front() = *std::ranges::max_element(statuses, {}, severityOf);

    std::vector<uint16_t> numbers;
    std::vector<std::string> texts;
    for (auto const status : statuses) {
        numbers.push_back(static_cast<uint16_t>(status));
        texts.push_back(opstatusToString(status));
    }
    instance.addProperty("Caption", "Processor Package Collection");
    instance.addProperty("ElementName", getClassName().str());
    instance.addProperty("Description", "A collection of processor packages with group aggregate status");
    instance.addProperty("GroupOperationalStatus", numberArray(numbers));
    instance.addProperty("GroupStatusDescriptions", textArray(texts));
}

} // namespace ZMV
