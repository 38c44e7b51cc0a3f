/*
 * Routes requests by class and namespace: to the plug-in that publishes the class, or to the
 * object manager's own instances in _host if none does. Requests for one object throw on failure,
 * while enumerations send one request per published class and collect objects and errors in a
 * Response. A new subscription in _host also activates its filter in the providers concerned, and
 * deliverIndication() then stores matching indications until takeIndications() fetches them.
 * _mutex guards this state and must be free whenever a provider is called, because the provider
 * may send requests itself.
 */
#include "ObjectManager.h"

#include "broker.h"
#include "text.h"

#include <Logger.h>
#include <Machine.h>

#include <algorithm>
#include <sstream>

namespace cimom {

ObjectManager::ObjectManager(std::filesystem::path const& plugins) : _registry(plugins)
{
    // A provider that publishes several classes appears several times here. try_emplace() keeps
    // its first entry, so three classes of one provider still give one LoadedProvider. No library
    // is loaded yet.
    for (auto const& published : _registry.getPublishedClasses())
        _providers.try_emplace(published.provider, *this, published.provider, published.library);
}

ObjectManager::~ObjectManager()
{
    _runningRequests.refuseNewRequestsAndWait();
    // A provider may just have sent a request. Wait until the request has been refused. Otherwise, it could be ignored,
    // and the end of the provider would take 20 seconds longer.
    for (auto const& [name, provider] : _providers)
        provider.waitForCurrentRequest();
    // The libraries stay loaded until _providers is destroyed after this body, so the cleanup of
    // all providers comes before the first library is unloaded.
    for (auto& [name, provider] : _providers) {
        provider.cleanup(Context());
        // OpenPegasus doesn't respond to requests of providers while it ends them, either.
        _runningRequests.ignoreNewRequests();
    }
}

bool ObjectManager::hasNameSpace(std::string const& name) const
{
    auto const matches = [&](std::string const& other) { return isSameName(name, other); };
    return matches("root/cimv2") || matches("root/interop") ||
           std::ranges::any_of(_registry.getPublishedClasses(), matches, &Registry::PublishedClass::nameSpace) ||
           std::ranges::any_of(_host.getAll(),
                               [&](auto const& instance) { return matches(instance.path.nameSpace.text); });
}

void ObjectManager::reportIfNotRegistered(std::string const& className) const
{
    if (!_registry.hasClass(className))
        machine::Machine::current().reportError(className + " is missing in the .classes file of its provider");
}

void ObjectManager::requireKnownClass(std::string const& className) const
{
    if (!_registry.hasClass(className))
        throw CimError(CMPI_RC_ERR_INVALID_CLASS, "unknown class " + className);
}

LoadedProvider* ObjectManager::findProvider(ObjectPath const& path)
{
    // An unknown class must fail here. Otherwise, the lookup below could return null, which
    // callers take to mean that _host manages the class.
    requireKnownClass(path.className.text);
    auto const* const published = _registry.findPublishedClass(path.nameSpace.text, path.className.text);
    return published ? &_providers.at(published->provider) : nullptr;
}

std::vector<LoadedProvider*> ObjectManager::findProviders(std::string const& nameSpace, std::string const& className)
{
    std::vector<LoadedProvider*> providers;
    for (auto const* subclass : _registry.findPublishedSubclasses(nameSpace, className)) {
        auto* const provider = &_providers.at(subclass->provider);
        // A provider can publish several of the subclasses: P, Q, P becomes P, Q. A duplicate
        // would get the same association request twice and would be counted twice in
        // _activeFilterCounts.
        if (std::ranges::find(providers, provider) == providers.end())
            providers.push_back(provider);
    }
    return providers;
}

std::vector<LoadedProvider*> ObjectManager::findAssociationProviders(ObjectPath const& path,
                                                                     char const* associationClass)
{
    std::string const className = associationClass && *associationClass ? associationClass : "association";
    requireKnownClass(path.className.text);
    requireKnownClass(className);
    return findProviders(path.nameSpace.text, className);
}

std::vector<Instance> ObjectManager::getHostInstances(ObjectPath const& path) const
{
    auto instances = _host.getAll();
    std::erase_if(instances, [&](Instance const& instance) {
        return !isSameName(instance.path.nameSpace.text, path.nameSpace.text) ||
               !_registry.isA(instance.path.className.text, path.className.text);
    });
    return instances;
}

Instance ObjectManager::getInstance(Context const& context, ObjectPath const& path, char const** properties)
{
    auto* const provider = findProvider(path);
    if (!provider)
        return _host.get(path);
    auto const objects = callAndCollect(*provider, &CMPIInstanceMIFT::getInstance, context, path, properties);
    // If a provider reports success but delivers nothing, or an object of another type first, the
    // instance is treated as missing.
    auto const* const instance = objects.empty() ? nullptr : objects.front().as<Instance>();
    if (!instance)
        throw CimError(CMPI_RC_ERR_NOT_FOUND, toText(path));
    return *instance;
}

ObjectPath ObjectManager::createInstance(Context const& context, ObjectPath const& path, Instance const& instance)
{
    if (auto* const provider = findProvider(path)) {
        auto const objects = callAndCollect(*provider, &CMPIInstanceMIFT::createInstance, context, path, &instance);
        auto const* const newPath = objects.empty() ? nullptr : objects.front().as<ObjectPath>();
        return newPath ? *newPath : path;
    }
    // The path of the request counts if it has keys; otherwise, the instance's own path is used.
    auto newPath = _host.create(path.keys.size() > 0 ? path : instance.path, instance.properties);
    if (!_registry.isA(path.className.text, "CIM_IndicationSubscription"))
        return newPath;
    try {
        // The instance is read back because create() has added the server's name to its path and
        // the keys to its properties. If the filter turns out to be missing or invalid, the
        // handler below removes the instance from _host again.
        auto const subscription = readSubscription(_host.get(newPath));
        {
            // The subscription is stored first, so that an indication sent from within the
            // provider's enableIndications function already finds it. The lock has to end before
            // setFilterActive(), which locks the same non-recursive mutex.
            std::lock_guard const lock(_mutex);
            _subscriptions.push_back(subscription);
        }
        setFilterActive(context, subscription, true);
    } catch (CimError const&) {
        _host.remove(newPath);
        throw;
    }
    return newPath;
}

void ObjectManager::modifyInstance(Context const& context, ObjectPath const& path, Instance const& instance,
                                   char const** properties)
{
    auto* const provider = findProvider(path);
    if (!provider)
        throw CimError(CMPI_RC_ERR_NOT_SUPPORTED, "no provider publishes " + path.className.text);
    callAndCollect(*provider, &CMPIInstanceMIFT::modifyInstance, context, path, &instance, properties);
}

void ObjectManager::deleteInstance(Context const& context, ObjectPath const& path)
{
    if (auto* const provider = findProvider(path)) {
        callAndCollect(*provider, &CMPIInstanceMIFT::deleteInstance, context, path);
        return;
    }
    _host.remove(path);
    std::vector<Subscription> endedSubscriptions;
    {
        std::lock_guard const lock(_mutex);
        // Moves the subscriptions with this path to the end: deleting B from A, B, C gives A, C,
        // B, with `kept` pointing to B. For an instance that isn't a subscription, `kept` is the
        // end, and no filter changes.
        auto const kept = std::stable_partition(_subscriptions.begin(), _subscriptions.end(),
                                                [&](auto const& subscription) { return subscription.path != path; });
        endedSubscriptions.assign(kept, _subscriptions.end());
        _subscriptions.erase(kept, _subscriptions.end());
    }
    for (auto const& subscription : endedSubscriptions)
        setFilterActive(context, subscription, false);
}

Value ObjectManager::invokeMethod(Context const& context, ObjectPath const& path, char const* method, Args const& in,
                                  Args& out)
{
    auto* const provider = findProvider(path);
    if (!provider)
        return invokeHostMethod(path.className.text, method, in, out);
    auto const results = callAndCollect(*provider, &CMPIMethodMIFT::invokeMethod, context, path, method, &in, &out);
    // The provider delivers the return value as an object of the result, and the last object
    // counts. Output arguments arrive through `out` instead.
    return results.empty() ? Value() : results.back();
}

template <class Function, class... Arguments>
Response ObjectManager::callForSubclasses(Function function, Context const& context, ObjectPath const& path,
                                          Arguments... arguments)
{
    requireKnownClass(path.className.text);
    Response response;
    auto subclassPath = path;
    for (auto const* subclass : _registry.findPublishedSubclasses(path.nameSpace.text, path.className.text)) {
        // The provider sees the subclass as the requested class, with namespace and keys
        // unchanged. A CimError of one call is added to the response, and the loop goes on with
        // the next class.
        subclassPath.className.text = subclass->className;
        callAndAppend(response, _providers.at(subclass->provider), function, context, subclassPath, arguments...);
    }
    return response;
}

Response ObjectManager::enumerateInstances(Context const& context, ObjectPath const& path, char const** properties)
{
    auto response = callForSubclasses(&CMPIInstanceMIFT::enumerateInstances, context, path, properties);
    for (auto const& instance : getHostInstances(path))
        response.objects.emplace_back(instance);
    return response;
}

Response ObjectManager::enumerateInstanceNames(Context const& context, ObjectPath const& path)
{
    auto response = callForSubclasses(&CMPIInstanceMIFT::enumerateInstanceNames, context, path);
    for (auto const& instance : getHostInstances(path))
        response.objects.emplace_back(instance.path);
    return response;
}

ObjectManager::Subscription ObjectManager::readSubscription(Instance const& instance) const
{
    auto const* const reference = instance.properties.find("Filter");
    if (!reference || !reference->as<ObjectPath>())
        throw CimError(CMPI_RC_ERR_INVALID_PARAMETER, "a subscription needs a filter");
    auto const filter = _host.get(*reference->as<ObjectPath>());
    auto const query = filter.properties.getText("Query");
    std::istringstream words(query);
    std::string select, all, from, className, rest;
    words >> select >> all >> from >> className;
    // No word may follow the class name. In "SELECT * FROM A WHERE B = 1", the word "WHERE" can
    // still be read, so the query is rejected. deliverIndication() relies on this: without
    // conditions, comparing namespace and class is enough.
    if (!isSameName(select, "SELECT") || all != "*" || !isSameName(from, "FROM") || words >> rest)
        throw CimError(CMPI_RC_ERR_INVALID_QUERY, query);
    requireKnownClass(className);
    return {instance.path, filter.properties.getText("SourceNamespace"), className, SelectExp(query)};
}

void ObjectManager::setFilterActive(Context const& context, Subscription const& subscription, bool active)
{
    using Functions = CMPIIndicationMIFT;
    ObjectPath const path(subscription.nameSpace, subscription.className);
    for (auto* const provider : findProviders(subscription.nameSpace, subscription.className)) {
        bool isOnlyFilter = false; // true if the provider has no other active filter
        {
            std::lock_guard const lock(_mutex);
            auto& count = _activeFilterCounts[provider];
            // With two subscriptions, the count goes 0, 1, 2 as they are created, and only the
            // first step gives true. It goes 2, 1, 0 as they are deleted, and only the last step
            // gives true. Each deactivation must follow an activation, because the unsigned count
            // would wrap below 0.
            isOnlyFilter = active ? count++ == 0 : --count == 0;
        }
        try {
            call(*provider, active ? &Functions::activateFilter : &Functions::deActivateFilter, context,
                 &subscription.filter, subscription.className.c_str(), &path, isOnlyFilter);
            // The provider gets its first filter before its indications are enabled, and loses its
            // last one before they are disabled.
            if (isOnlyFilter)
                setIndicationsEnabled(context, *provider, active);
        } catch (CimError const& error) {
            Logger("cimom").error("can't enable or disable the indications of %s: %s", provider->name().c_str(),
                                  error.what());
        }
    }
}

void ObjectManager::setIndicationsEnabled(Context const& context, LoadedProvider& provider, bool enabled)
{
    {
        // The set changes before the provider is informed, because the provider may send an
        // indication while its enableIndications function runs, and deliverIndication() would
        // otherwise refuse it.
        std::lock_guard const lock(_mutex);
        if (enabled)
            _alertingProviders.insert(provider.name());
        else
            _alertingProviders.erase(provider.name());
    }
    using Functions = CMPIIndicationMIFT;
    call(provider, enabled ? &Functions::enableIndications : &Functions::disableIndications, context);
}

void ObjectManager::enableIndications(Context const& context, std::string const& provider)
{
    auto const found = _providers.find(provider);
    if (found == _providers.end())
        throw CimError(CMPI_RC_ERR_NOT_FOUND, "unknown provider " + provider);
    setIndicationsEnabled(context, found->second, true);
}

void ObjectManager::deliverIndication(std::string const& provider, std::string const& nameSpace,
                                      Instance const& indication)
{
    auto const& className = indication.path.className.text;
    reportIfNotRegistered(className);
    requireKnownClass(className);
    auto const* const published = _registry.findPublishedClass(nameSpace, className);
    if (!published || published->provider != provider)
        throw CimError(CMPI_RC_ERR_FAILED, className + " isn't an indication of the provider " + provider);
    std::lock_guard const lock(_mutex);
    if (!_alertingProviders.contains(provider))
        throw CimError(CMPI_RC_ERR_FAILED, "the indications of the provider " + provider + " aren't enabled");
    // An indication without a matching subscription is dropped without an error. One that matches
    // several subscriptions, such as one to its class and one to a superclass, is stored once.
    if (std::any_of(_subscriptions.begin(), _subscriptions.end(), [&](Subscription const& subscription) {
            return isSameName(subscription.nameSpace, nameSpace) && _registry.isA(className, subscription.className);
        }))
        _indications.push_back(indication);
}

std::vector<Instance> ObjectManager::takeIndications()
{
    std::lock_guard const lock(_mutex);
    // The list is emptied under the same lock, so an indication that arrives meanwhile is kept for
    // the next call.
    return std::exchange(_indications, {});
}

} // namespace cimom
