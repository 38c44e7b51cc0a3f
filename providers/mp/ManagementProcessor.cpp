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
}

std::string ManagementProcessor::id(char const* className) const
{
    return numberedId(className, _number);
}

std::string ManagementProcessor::product() const
{
    std::string name;
    _data.getMPProductName(name); // "Unknown" when it is not
    return name;
}

std::string ManagementProcessor::label() const
{
    return product() + (isEnabled() ? " (Active)" : " (Inactive)");
}

bool ManagementProcessor::isEnabled() const
{
    return valueOf(_data, &MPMRADataObject::getMPEnabled) == mpEnabledEnum::enabled;
}

ManagementProcessor::State ManagementProcessor::readState()
{
    auto const condition = _adapter.getUpdatedNicStatus(&_data);
    auto const* const known = std::ranges::find(states, condition, &State::condition);
    auto state = known == std::end(states)
                     ? State{condition, operationalStatus::unknown, operationalStatus::unknown, "Unknown"}
                     : *known;
    if (!isEnabled())
        state.processor = operationalStatus::ok; // as somebody wants it
    return state;
}

void ManagementProcessor::complete()
{
    _adapter.completeData(&_data);
}

bool ManagementProcessor::refreshSecurity()
{
    return _adapter.getUpdatedMPStatus(&_data) == 0;
}

bool ManagementProcessor::refreshFirmware()
{
    return _adapter.getUpdatedMPFW(&_data) == 0;
}

} // namespace ZMV
