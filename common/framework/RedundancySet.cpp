#include "RedundancySet.h"

namespace ZMV {

RedundancySet::RedundancySet(Publisher const& publisher, char const* className, Group const& group, Texts const& texts)
    : IdentifiedElement(publisher, className, makeNumberedId(className, group.id)), _group(group), _texts(texts)
{
    updateState();
}

void RedundancySet::updateState()
{
    _state.update(_group.readState());
    auto const state = _state.lastKnown();
    if (!state)
        return;
    _hadRedundancy = _hadRedundancy || *state != lost;
    // Choose the state with which the first known state is compared. If the redundancy is already lost, there must be
    // no alert. If the group is already degraded or has failed, there must be an alert.
    if (!_lastState)
        _lastState = _hadRedundancy ? redundant : lost;
}

void RedundancySet::manageDynamic(Pass& pass)
{
    updateState();
    auto const state = _state.current();
    if (!state || state == _lastState)
        return;
    _logger.info("%s: state %d, was %d", instanceId().c_str(), *state, *_lastState);
    for (auto const event : findEvents({*_lastState, *state, false}))
        pass.raise(makeAlert(event));
    _lastState = state;
}

void RedundancySet::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const caption = _texts.caption + std::to_string(_group.id);
    addSameValue(instance, {"Caption", "ElementName"}, caption);
    instance.addProperty("Description", caption + _texts.description);
    addIfKnown(instance, "MinNumberNeeded", _group.minNumberNeeded);
    addIfKnown(instance, "MaxNumberSupported", _group.maxNumberSupported);
    instance.addProperty("LoadBalanceAlgorithm", uint16_t{0});
    instance.addProperty("TypeOfSet", makeUint16Array({3})); // load balanced
    instance.addProperty("RedundancyStatus", static_cast<uint16_t>(getState() == unknown ? 0 : getState() + 1));
}

} // namespace ZMV
