#include "RedundancySet.h"

namespace ZMV {

RedundancySet::RedundancySet(Logger const& logger, std::string const& nameSpace, std::string const& className,
                             Group const& group, Texts const& texts)
    : Element(logger, nameSpace, className), _group(group), _texts(texts)
{
    if (_group.readState() == lost) {
        _bootedNonRedundant = true;
        _state = lost;
    }
}

bool RedundancySet::manageDynamic(Pass const& pass)
{
    logger().info("manageDynamic()");
    auto const state = _group.readState();
    if (!state)
        return true;
    logger().info("old status %d", _state);
    logger().info("new status %d", *state);
    logger().info("%s %d", _texts.passBegins, _bootedNonRedundant);
    if (*state != lost) {
        logger().info("setting bootedNonRedundant to false, no longer non-red");
        _bootedNonRedundant = false;
    } else if (_state != lost) {
        logger().info("setting bootedNonRedundant to false, changed to non-redun");
        _bootedNonRedundant = false;
    }
    if (*state != _state)
        sendAlerts({_state, *state, false}, pass);
    logger().info("%s %d", _texts.passEnds, _bootedNonRedundant);
    _state = *state;
    return true;
}

void RedundancySet::addKeys(CmpiCpp::CmpiObjectPath& path)
{
    path.addKey("InstanceID", "VRT:" + className() + ":" + std::to_string(_group.id));
}

void RedundancySet::addProperties(CmpiCpp::CmpiInstance& instance)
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
