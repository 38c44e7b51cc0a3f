#include "ManagementProcessor.h"

#include <algorithm>

namespace ZMV {

namespace {

constexpr ManagementProcessor::State states[] = {
    {mpNICCondEnum::ok, operationalStatus::ok, operationalStatus::ok, "OK"},
    {mpNICCondEnum::disconnected, operationalStatus::degraded, operationalStatus::degraded, "NIC disconnected"},
    {mpNICCondEnum::failed, operationalStatus::error, operationalStatus::error, "NIC failed"},
    {mpNICCondEnum::disabled, operationalStatus::ok, operationalStatus::stopped, "NIC is disabled"},
    {mpNICCondEnum::notInUse, operationalStatus::ok, operationalStatus::dormant,
     "Not in use, MP is utilizing host NIC"},
};

} // namespace

ManagementProcessor::ManagementProcessor(MPMRA& adapter, MPMRADataObject const& given, unsigned int number)
    : _adapter(adapter), _data(given), _number(number)
{
    _condition.update(readCondition());
}

std::string ManagementProcessor::id(char const* className) const
{
    return makeNumberedId(className, _number);
}

std::string ManagementProcessor::product() const
{
    std::string name;
    _data.getMPProductName(name); // "Unknown" when it is not
    return name;
}

std::string ManagementProcessor::label() const
{
    switch (enabled()) {
    case mpEnabledEnum::enabled: return product() + " (Active)";
    case mpEnabledEnum::disabled: return product() + " (Inactive)";
    default: return product();
    }
}

mpEnabledEnum ManagementProcessor::enabled() const
{
    return _data.getMPData().mpEnabled;
}

void ManagementProcessor::refresh()
{
    _adapter.completeData(&_data);
    _adapter.getUpdatedMPStatus(&_data);
    _condition.update(readCondition());
}

std::optional<mpNICCondEnum> ManagementProcessor::readCondition()
{
    auto const condition = _adapter.getUpdatedNicStatus(&_data);
    return _data.getMPData().mpNICError ? std::nullopt : std::optional(condition);
}

ManagementProcessor::State ManagementProcessor::readState()
{
    if (auto const now = readCondition()) // only passes count failures
        _condition.update(now);
    auto const condition = _condition.current().value_or(mpNICCondEnum::unknown);
    auto const* const known = std::ranges::find(states, condition, &State::condition);
    auto state = known == std::end(states)
                     ? State{condition, operationalStatus::unknown, operationalStatus::unknown, "Unknown"}
                     : *known;
    if (enabled() == mpEnabledEnum::disabled)
        state.processor = operationalStatus::ok; // as somebody wants it
    return state;
}

bool ManagementProcessor::refreshFirmware()
{
    return _adapter.getUpdatedMPFW(&_data) == 0;
}

} // namespace ZMV
