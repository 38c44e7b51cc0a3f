#include "AlertSubscription.h"

#include "Properties.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

CmpiObjectPath interopPath(char const* className)
{
    return makeCmpiObjectPath(ZMVUtil::broker(), "root/interop", className, ZMVUtil::getHostName());
}

CmpiObjectPath namedPath(char const* className)
{
    auto path = interopPath(className);
    path.addKey("SystemCreationClassName", "CIM_ComputerSystem");
    path.addKey("SystemName", ZMVUtil::getHostName());
    path.addKey("CreationClassName", className);
    path.addKey("Name", "zmv");
    return path;
}

} // namespace

AlertSubscription::AlertSubscription(CmpiContext const& context, Logger const& logger)
    : _context(context),
      _logger(logger),
      _service(ZMVUtil::getBroker(), _logger),
      _filter(namedPath("CIM_IndicationFilter")),
      _handler(namedPath("CIM_IndicationHandlerCIMXML")),
      _subscription(interopPath("CIM_IndicationSubscription"))
{
    _logger.appendLogSource(":AlertSubscription");
    _subscription.addKey("Filter", _filter);
    _subscription.addKey("Handler", _handler);
}

void AlertSubscription::ensure()
{
    if (exists())
        return;
    try {
        create();
    } catch (CmpiStatus const& status) {
        removeEarlier();
        create();
        _logger.info("what was left of earlier ones is gone: %s", status.str().c_str());
    }
}

bool AlertSubscription::exists() const
{
    try {
        _service.getInstance(_context, _subscription, nullptr);
        return true;
    } catch (CmpiStatus const&) {
        return false;
    }
}

void AlertSubscription::create() const
{
    create(_filter, {{"Query", "SELECT * FROM CIM_ProcessIndication"},
                     {"QueryLanguage", "WQL"},
                     {"SourceNamespace", rootNameSpace}});
    create(_handler, {{"Destination", "file:///dev/null"}});
    create(_subscription, {});
}

void AlertSubscription::create(CmpiObjectPath const& path,
                               std::initializer_list<std::pair<char const*, char const*>> texts) const
{
    auto instance = makeInstance(path);
    for (auto const& [name, text] : texts)
        instance.addProperty(name, text);
    _service.createInstance(_context, path, instance);
}

// A filter or a handler may also be left without its subscription.
void AlertSubscription::removeEarlier() const
{
    auto subscriptions = _service.enumInstances(_context, interopPath("CIM_IndicationSubscription"), nullptr);
    while (subscriptions.hasNext()) {
        auto const subscription = subscriptions.getNext();
        try {
            removeIfEarlier(subscription.as<CmpiInstance>());
        } catch (CmpiStatus const& status) {
            _logger.info("a subscription stays: %s", status.str().c_str());
        }
    }
    remove({_subscription, _handler, _filter});
}

void AlertSubscription::removeIfEarlier(CmpiInstance const& subscription) const
{
    auto const handler =
        _service.getInstance(_context, subscription.getProperty("Handler").as<CmpiObjectPath>(), nullptr);
    if (handler.getProperty("Name").as<std::string>().find("zmv") != std::string::npos &&
        handler.getProperty("Destination").as<std::string>().starts_with("file://"))
        remove({subscription.getPath(), handler.getPath(), subscription.getProperty("Filter").as<CmpiObjectPath>()});
}

void AlertSubscription::remove(std::initializer_list<CmpiObjectPath> paths) const
{
    for (auto const& path : paths) {
        try {
            _service.deleteInstance(_context, path);
        } catch (CmpiStatus const& status) {
            if (status.getRC() != CMPI_RC_ERR_NOT_FOUND)
                _logger.info("%s stays: %s", path.str().c_str(), status.str().c_str());
        }
    }
}

} // namespace ZMV
