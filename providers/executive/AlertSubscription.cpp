/*
 * Makes sure that the suite's own alert subscription exists in the object manager. The constructor
 * only builds the paths of the filter, the handler and the subscription; createIfMissing sends the
 * requests. It looks for the subscription, creates it if necessary, and after a failure cleans up
 * and tries once more. The deletions log their failures and go on, so one stubborn instance
 * doesn't prevent the second attempt.
 */
#include "AlertSubscription.h"

#include "Properties.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

CmpiObjectPath makeInteropPath(char const* className)
{
    return makeCmpiObjectPath(ZMVUtil::broker(), "root/interop", className, ZMVUtil::getHostName());
}

// Returns the path of the filter or the handler that belongs to the suite's own subscription. Both have the name "zmv".
CmpiObjectPath makeOwnPath(char const* className)
{
    auto path = makeInteropPath(className);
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
      _service(ZMVUtil::broker(), _logger),
      _filter(makeOwnPath("CIM_IndicationFilter")),
      _handler(makeOwnPath("CIM_IndicationHandlerCIMXML")),
      _subscription(makeInteropPath("CIM_IndicationSubscription"))
{
    _logger.appendLogSource(":AlertSubscription");
    // The paths of the filter and the handler are the keys of the subscription, so both must be
    // complete before they are added here.
    _subscription.addKey("Filter", _filter);
    _subscription.addKey("Handler", _handler);
}

void AlertSubscription::createIfMissing()
{
    if (exists())
        return;
    try {
        createSubscription();
    } catch (CmpiStatus const& status) {
        // The second attempt is outside the try block, so its CmpiStatus reaches the caller, and
        // the message below is logged only after a success.
        removeOwnSubscriptions();
        createSubscription();
        _logger.info("replaced an incomplete alert subscription after this error: %s", status.str().c_str());
    }
}

bool AlertSubscription::exists() const
{
    try {
        _service.getInstance(_context, _subscription, nullptr);
        return true;
    } catch (CmpiStatus const&) {
        // Any CmpiStatus counts as missing, not just "not found". createIfMissing then tries to
        // create the subscription.
        return false;
    }
}

void AlertSubscription::createSubscription() const
{
    // The filter and the handler come first because the subscription refers to both.
    createInstance(_filter, {{"Query", "SELECT * FROM CIM_ProcessIndication"},
                             {"QueryLanguage", "WQL"},
                             {"SourceNamespace", rootNameSpace}});
    createInstance(_handler, {{"Destination", "file:///dev/null"}});
    createInstance(_subscription, {});
}

void AlertSubscription::createInstance(CmpiObjectPath const& path,
                                       std::initializer_list<std::pair<char const*, char const*>> properties) const
{
    auto instance = makeInstance(path);
    for (auto const& [name, value] : properties)
        instance.addProperty(name, value);
    _service.createInstance(_context, path, instance);
}

void AlertSubscription::removeOwnSubscriptions() const
{
    // This request isn't guarded: if it fails, the exception leaves createIfMissing before the
    // second attempt.
    auto subscriptions = _service.enumInstances(_context, makeInteropPath("CIM_IndicationSubscription"), nullptr);
    while (subscriptions.hasNext()) {
        auto const subscription = subscriptions.getNext();
        try {
            removeIfOwn(subscription.as<CmpiInstance>());
        } catch (CmpiStatus const& status) {
            _logger.info("can't check an existing alert subscription: %s", status.str().c_str());
        }
    }
    // Also delete the suite's own filter and handler. The loop doesn't find them if their subscription is missing.
    deleteInstances({_subscription, _handler, _filter});
}

void AlertSubscription::removeIfOwn(CmpiInstance const& subscription) const
{
    auto const handler =
        _service.getInstance(_context, subscription.getProperty("Handler").as<CmpiObjectPath>(), nullptr);
    if (handler.getProperty("Name").as<std::string>().find("zmv") != std::string::npos &&
        handler.getProperty("Destination").as<std::string>().starts_with("file://"))
        deleteInstances(
            {subscription.getPath(), handler.getPath(), subscription.getProperty("Filter").as<CmpiObjectPath>()});
}

void AlertSubscription::deleteInstances(std::initializer_list<CmpiObjectPath> paths) const
{
    for (auto const& path : paths) {
        try {
            _service.deleteInstance(_context, path);
        } catch (CmpiStatus const& status) {
            // "Not found" is expected here, because removeIfOwn may already have deleted the
            // instances that removeOwnSubscriptions deletes again at its end.
            if (status.getRC() != CMPI_RC_ERR_NOT_FOUND)
                _logger.info("can't delete %s: %s", path.str().c_str(), status.str().c_str());
        }
    }
}

} // namespace ZMV
