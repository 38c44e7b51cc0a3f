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

ManagementProcessor::ManagementProcessor(MPMRA& adapter, MPMRADataObject const& record, unsigned int number)
    : _adapter(adapter), _data(record), _number(number)
{
    _nicCondition.update(readNicCondition());
}

std::string ManagementProcessor::makeId(char const* className) const
{
    return makeNumberedId(className, _number);
}

std::string ManagementProcessor::getProductName() const
{
    std::string name;
    _data.getMPProductName(name); // sets "Unknown" if the model is unknown
    return name;
}

std::string ManagementProcessor::getLabel() const
{
    switch (getEnabledState()) {
    case mpEnabledEnum::enabled: return getProductName() + " (Active)";
    case mpEnabledEnum::disabled: return getProductName() + " (Inactive)";
    default: return getProductName();
    }
}

mpEnabledEnum ManagementProcessor::getEnabledState() const
{
    return _data.getMPData().mpEnabled;
}

void ManagementProcessor::updateData()
{
    _adapter.updateData(&_data);
    _adapter.getUpdatedMPStatus(&_data);
    _nicCondition.update(readNicCondition());
}

std::optional<mpNICCondEnum> ManagementProcessor::readNicCondition()
{
    auto const condition = _adapter.getUpdatedNicStatus(&_data);
    return _data.getMPData().hasNicReadFailed ? std::nullopt : std::optional(condition);
}

ManagementProcessor::State ManagementProcessor::readState()
{
    // Store the condition only if it could be read. Two stored failures would make the condition unknown, which
    // must not happen because of requests from clients. Failures are stored by updateData(), once in each pass.
    if (auto const newCondition = readNicCondition())
        _nicCondition.update(newCondition);
    auto const condition = _nicCondition.current().value_or(mpNICCondEnum::unknown);
    auto const* const knownState = std::ranges::find(states, condition, &State::nicCondition);
    auto state = knownState == std::end(states)
                     ? State{condition, operationalStatus::unknown, operationalStatus::unknown, "Unknown"}
                     : *knownState;
    if (getEnabledState() == mpEnabledEnum::disabled)
        state.processorStatus = operationalStatus::ok; // a disabled management processor is not an error
    return state;
}

bool ManagementProcessor::updateFirmwareVersion()
{
    return _adapter.getUpdatedMPFW(&_data) == 0;
}

} // namespace ZMV
