#include "ObjectManager.h"

#include "broker.h"
#include "text.h"

#include <Logger.h>
#include <Machine.h>

#include <algorithm>
#include <sstream>

namespace cimom {

ObjectManager::ObjectManager(std::filesystem::path const& plugins) : _broker(brokerOf(*this)), _registry(plugins)
{
    for (auto const& entry : _registry.published())
        _providers.try_emplace(entry.provider, _broker, entry.provider, entry.library);
}

ObjectManager::~ObjectManager()
{
    _gate.close();
    for (auto& [name, provider] : _providers)
        provider.cleanup(Context());
}

bool ObjectManager::hasNameSpace(std::string const& name) const
{
    auto const isName = [&](std::string const& other) { return sameName(name, other); };
    return isName("root/cimv2") || isName("root/interop") ||
           std::ranges::any_of(_registry.published(), isName, &Registry::Published::nameSpace) ||
           std::ranges::any_of(_host.all(), [&](auto const& instance) { return isName(instance.path.nameSpace.text); });
}

void ObjectManager::checkRegistration(std::string const& className) const
{
    if (!_registry.knows(className))
        machine::Machine::current().reportError(className + " stands in no registration of its plug-in");
}

void ObjectManager::requireClass(std::string const& className) const
{
    if (!_registry.knows(className))
        throw CimError(CMPI_RC_ERR_INVALID_CLASS, "no class " + className);
}

LoadedProvider* ObjectManager::providerOf(ObjectPath const& path)
{
    requireClass(path.className.text);
    auto const* const entry = _registry.publisher(path.nameSpace.text, path.className.text);
    return entry ? &_providers.at(entry->provider) : nullptr;
}

std::vector<LoadedProvider*> ObjectManager::publishers(std::string const& nameSpace, std::string const& className)
{
    std::vector<LoadedProvider*> found;
    for (auto const* entry : _registry.published(nameSpace, className)) {
        auto* const provider = &_providers.at(entry->provider);
        if (std::ranges::find(found, provider) == found.end())
            found.push_back(provider);
    }
    return found;
}

std::vector<LoadedProvider*> ObjectManager::associationProviders(ObjectPath const& path, char const* associationClass)
{
    std::string const wanted = associationClass && *associationClass ? associationClass : "association";
    requireClass(path.className.text);
    requireClass(wanted);
    return publishers(path.nameSpace.text, wanted);
}

std::vector<Instance> ObjectManager::hostInstances(ObjectPath const& path) const
{
    auto instances = _host.all();
    std::erase_if(instances, [&](Instance const& instance) {
        return !sameName(instance.path.nameSpace.text, path.nameSpace.text) ||
               !_registry.isA(instance.path.className.text, path.className.text);
    });
    return instances;
}

Instance ObjectManager::getInstance(Context const& context, ObjectPath const& path, char const** properties)
{
    auto* const provider = providerOf(path);
    if (!provider)
        return _host.get(path);
    auto const answers = ask(*provider, &CMPIInstanceMIFT::getInstance, context, path, properties);
    auto const* const instance = answers.empty() ? nullptr : answers.front().as<Instance>();
    if (!instance)
        throw CimError(CMPI_RC_ERR_NOT_FOUND, toText(path));
    return *instance;
}

ObjectPath ObjectManager::createInstance(Context const& context, ObjectPath const& path, Instance const& instance)
{
    if (auto* const provider = providerOf(path)) {
        auto const answers = ask(*provider, &CMPIInstanceMIFT::createInstance, context, path, &instance);
        auto const* const created = answers.empty() ? nullptr : answers.front().as<ObjectPath>();
        return created ? *created : path;
    }
    auto created = _host.create(path.keys.size() > 0 ? path : instance.path, instance.properties);
    if (!_registry.isA(path.className.text, "CIM_IndicationSubscription"))
        return created;
    try {
        auto const subscription = subscriptionOf(_host.get(created));
        {
            std::lock_guard const lock(_mutex);
            _subscriptions.push_back(subscription);
        }
        setFilter(context, subscription, true);
    } catch (CimError const&) {
        _host.remove(created);
        throw;
    }
    return created;
}

void ObjectManager::modifyInstance(Context const& context, ObjectPath const& path, Instance const& instance,
                                   char const** properties)
{
    auto* const provider = providerOf(path);
    if (!provider)
        throw CimError(CMPI_RC_ERR_NOT_SUPPORTED, "no provider publishes " + path.className.text);
    ask(*provider, &CMPIInstanceMIFT::modifyInstance, context, path, &instance, properties);
}

void ObjectManager::deleteInstance(Context const& context, ObjectPath const& path)
{
    if (auto* const provider = providerOf(path)) {
        ask(*provider, &CMPIInstanceMIFT::deleteInstance, context, path);
        return;
    }
    _host.remove(path);
    std::vector<Subscription> ended;
    {
        std::lock_guard const lock(_mutex);
        auto const kept = std::stable_partition(_subscriptions.begin(), _subscriptions.end(),
                                                [&](auto const& subscription) { return subscription.path != path; });
        ended.assign(kept, _subscriptions.end());
        _subscriptions.erase(kept, _subscriptions.end());
    }
    for (auto const& subscription : ended)
        setFilter(context, subscription, false);
}

Value ObjectManager::invokeMethod(Context const& context, ObjectPath const& path, char const* method, Args const& in,
                                  Args& out)
{
    auto* const provider = providerOf(path);
    if (!provider)
        return invokeHostMethod(path.className.text, method, in, out);
    auto const answers = ask(*provider, &CMPIMethodMIFT::invokeMethod, context, path, method, &in, &out);
    return answers.empty() ? Value() : answers.back();
}

template <class Request, class... Arguments>
Answers ObjectManager::askSubclasses(Request request, Context const& context, ObjectPath const& path,
                                     Arguments... arguments)
{
    requireClass(path.className.text);
    Answers answers;
    auto asked = path;
    for (auto const* entry : _registry.published(path.nameSpace.text, path.className.text)) {
        asked.className.text = entry->className;
        ask(answers, _providers.at(entry->provider), request, context, asked, arguments...);
    }
    return answers;
}

Answers ObjectManager::enumerateInstances(Context const& context, ObjectPath const& path, char const** properties)
{
    auto answers = askSubclasses(&CMPIInstanceMIFT::enumerateInstances, context, path, properties);
    for (auto const& instance : hostInstances(path))
        answers.objects.emplace_back(instance);
    return answers;
}

Answers ObjectManager::enumerateInstanceNames(Context const& context, ObjectPath const& path)
{
    auto answers = askSubclasses(&CMPIInstanceMIFT::enumerateInstanceNames, context, path);
    for (auto const& instance : hostInstances(path))
        answers.objects.emplace_back(instance.path);
    return answers;
}

ObjectManager::Subscription ObjectManager::subscriptionOf(Instance const& instance) const
{
    auto const* const reference = instance.properties.find("Filter");
    if (!reference || !reference->as<ObjectPath>())
        throw CimError(CMPI_RC_ERR_INVALID_PARAMETER, "a subscription needs a filter");
    auto const filter = _host.get(*reference->as<ObjectPath>());
    auto const query = filter.properties.text("Query");
    std::istringstream words(query);
    std::string select, all, from, className, rest;
    words >> select >> all >> from >> className;
    if (!sameName(select, "SELECT") || all != "*" || !sameName(from, "FROM") || words >> rest)
        throw CimError(CMPI_RC_ERR_INVALID_QUERY, query);
    requireClass(className);
    return {instance.path, filter.properties.text("SourceNamespace"), className, SelectExp(query)};
}

void ObjectManager::setFilter(Context const& context, Subscription const& subscription, bool active)
{
    using Requests = CMPIIndicationMIFT;
    ObjectPath const path(subscription.nameSpace, subscription.className);
    for (auto* const provider : publishers(subscription.nameSpace, subscription.className)) {
        bool only = false; // no other filter of the provider is active
        {
            std::lock_guard const lock(_mutex);
            auto& count = _filters[provider];
            only = active ? count++ == 0 : --count == 0;
        }
        try {
            call(*provider, active ? &Requests::activateFilter : &Requests::deActivateFilter, context,
                 &subscription.filter, subscription.className.c_str(), &path, only);
            if (only)
                call(*provider, active ? &Requests::enableIndications : &Requests::disableIndications, context);
        } catch (CimError const& error) {
            Logger("cimom").error("indications of %s: %s", provider->name().c_str(), error.what());
        }
    }
}

void ObjectManager::enableIndications(Context const& context, std::string const& provider)
{
    auto const found = _providers.find(provider);
    if (found == _providers.end())
        throw CimError(CMPI_RC_ERR_NOT_FOUND, "no provider " + provider);
    call(found->second, &CMPIIndicationMIFT::enableIndications, context);
}

void ObjectManager::deliverIndication(std::string const& nameSpace, Instance const& indication)
{
    auto const& className = indication.path.className.text;
    checkRegistration(className);
    requireClass(className);
    std::lock_guard const lock(_mutex);
    if (std::any_of(_subscriptions.begin(), _subscriptions.end(), [&](Subscription const& subscription) {
            return sameName(subscription.nameSpace, nameSpace) && _registry.isA(className, subscription.className);
        }))
        _indications.push_back(indication);
}

std::vector<Instance> ObjectManager::takeIndications()
{
    std::lock_guard const lock(_mutex);
    return std::exchange(_indications, {});
}

} // namespace cimom
