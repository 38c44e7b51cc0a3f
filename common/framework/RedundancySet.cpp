#include "RedundancySet.h"

namespace ZMV {

RedundancySet::RedundancySet(Publisher const& by, char const* className, Group const& group, Texts const& texts)
    : IdentifiedElement(by, className, numberedId(className, group.id)),
      _group(group),
      _texts(texts),
      _state(_group.readState() == lost ? lost : redundant),
      _bootedNonRedundant(_state == lost)
{
}

void RedundancySet::manageDynamic(Pass const& pass)
{
    auto const state = _group.readState();
    if (!state || *state == _state)
        return;
    _logger.info("%s: state %d, was %d", instanceId().c_str(), *state, _state);
    _bootedNonRedundant = false;
    if (pass.indicationsEnabled)
        sendAlerts({_state, *state, false}, pass.context);
    _state = *state;
}

void RedundancySet::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const caption = _texts.caption + std::to_string(_group.id);
    addEach(instance, {"Caption", "ElementName"}, caption);
    instance.addProperty("Description", caption + _texts.description);
    addIfKnown(instance, "MinNumberNeeded", _group.minNumberNeeded);
    addIfKnown(instance, "MaxNumberSupported", _group.maxNumberSupported);
    instance.addProperty("LoadBalanceAlgorithm", uint16_t{0});
    instance.addProperty("TypeOfSet", numberArray({3})); // load balanced
    instance.addProperty("RedundancyStatus", static_cast<uint16_t>(_state == unknown ? 0 : _state + 1));
}

} // namespace ZMV
