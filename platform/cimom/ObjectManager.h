// The simulated object manager. It loads the providers in a folder, passes requests of clients on to them, and
// processes the requests that providers send to the object manager.
#pragma once

#include "HostInstances.h"
#include "LoadedProvider.h"
#include "Registry.h"
#include "RunningRequests.h"

#include <map>
#include <set>

namespace cimom {

// The objects that were found for one request, and the errors of the providers that have failed.
struct Response {
    std::vector<Value> objects;
    std::vector<CimError> failures;

    // Returns copies of all objects that have this type, such as Instance or ObjectPath.
    template <class Type>
    std::vector<Type> getAll() const
    {
        std::vector<Type> results;
        for (auto const& value : objects) {
            if (auto const* object = value.as<Type>())
                results.push_back(*object);
        }
        return results;
    }
};

// Processes the requests of clients and providers. Several threads may send requests at the same time. A provider may
// also send requests while it processes a request, because this class holds no lock while it calls a provider. However,
// the Broker sends the requests of each provider one after another.
// If a request fails, the function throws CimError, or MachineError if the section "cim" of the server's description is
// invalid. Functions that return a Response don't throw the errors of providers, but add them to the Response. If the
// parameter "properties" is null, the returned instances have all their properties.
class ObjectManager {
public:
    // Reads the ".classes" files in the folder of the providers. Throws std::runtime_error if a file is invalid.
    explicit ObjectManager(std::filesystem::path const& plugins);
    // Waits for all running requests, then ends the providers.
    ~ObjectManager();

    Registry const& registry() const { return _registry; }
    bool hasNameSpace(std::string const& name) const;
    // Checks the class of an object that a provider has returned. If no ".classes" file contains the class, reports
    // this as an error of the simulation (see Machine::reportError()).
    void reportIfNotRegistered(std::string const& className) const;

    Instance getInstance(Context const& context, ObjectPath const& path, char const** properties = nullptr);
    ObjectPath createInstance(Context const& context, ObjectPath const& path, Instance const& instance);
    void modifyInstance(Context const& context, ObjectPath const& path, Instance const& instance,
                        char const** properties = nullptr);
    void deleteInstance(Context const& context, ObjectPath const& path);
    Value invokeMethod(Context const& context, ObjectPath const& path, char const* method, Args const& in, Args& out);

    // enumerateInstances() returns all instances of the path's class and its subclasses. enumerateInstanceNames()
    // returns only the paths of these instances. Both functions ignore the keys of `path`. They send a separate request
    // for each class to the provider that publishes the class.
    Response enumerateInstances(Context const& context, ObjectPath const& path, char const** properties = nullptr);
    Response enumerateInstanceNames(Context const& context, ObjectPath const& path);

    // Sends an association request to each provider that publishes the association class or a subclass of it. If the
    // association class is null or empty, sends the request to all providers of associations. "function" is one of the
    // four functions in CMPIAssociationMIFT, such as "associators". "arguments" are its remaining arguments.
    template <class Function, class... Arguments>
    Response getAssociated(Function function, Context const& context, ObjectPath const& path,
                           char const* associationClass, Arguments... arguments)
    {
        Response response;
        for (auto* provider : findAssociationProviders(path, associationClass))
            callAndAppend(response, *provider, function, context, path, associationClass, arguments...);
        return response;
    }

    // Lets a provider send indications, even if there is no subscription.
    void enableIndications(Context const& context, std::string const& provider);
    // Stores an indication if there is a subscription to its class or to a superclass. takeIndications() returns the
    // stored indications. Throws CimError if the indications of the provider aren't enabled, or if the class of the
    // indication belongs to another provider.
    void deliverIndication(std::string const& provider, std::string const& nameSpace, Instance const& indication);
    // Returns the stored indications and removes them.
    std::vector<Instance> takeIndications();

private:
    struct Subscription {
        ObjectPath path;
        std::string nameSpace;
        std::string className;
        SelectExp filter;
    };

    void requireKnownClass(std::string const& className) const; // throws CimError if the class is unknown
    // Returns the provider that publishes the class in the namespace of the path. Returns null if there is no such
    // provider, which means that the object manager itself manages the instances. Throws CimError if the class is
    // unknown.
    LoadedProvider* findProvider(ObjectPath const& path);
    // Returns all providers that publish this class or a subclass of it. Each provider is listed once.
    std::vector<LoadedProvider*> findProviders(std::string const& nameSpace, std::string const& className);
    // Returns all providers that publish the association class or a subclass of it in the namespace of the path. If the
    // association class is null or empty, returns all providers of associations in this namespace.
    std::vector<LoadedProvider*> findAssociationProviders(ObjectPath const& path, char const* associationClass);
    std::vector<Instance> getHostInstances(ObjectPath const& path) const;

    // Calls a function of a provider. All requests to providers go through this function, so that the destructor can
    // wait for them.
    template <class Function, class... Arguments>
    void call(LoadedProvider& provider, Function function, Context const& context, Arguments... arguments)
    {
        RunningRequests::Scope const scope(_runningRequests);
        provider.call(function, context, arguments...);
    }

    // Calls a function of a provider with a path, and returns the objects that the provider delivers.
    template <class Function, class... Arguments>
    std::vector<Value> callAndCollect(LoadedProvider& provider, Function function, Context const& context,
                                      ObjectPath const& path, Arguments... arguments)
    {
        std::vector<Value> objects;
        Result const result(objects);
        call(provider, function, context, &result, &path, arguments...);
        return objects;
    }
    // Calls a function of a provider with a path. Adds the objects that the provider delivers to the response. If the
    // call fails, adds the error to the response.
    template <class Function, class... Arguments>
    void callAndAppend(Response& response, LoadedProvider& provider, Function function, Context const& context,
                       ObjectPath const& path, Arguments... arguments)
    {
        try {
            Result const result(response.objects);
            call(provider, function, context, &result, &path, arguments...);
        } catch (CimError const& error) {
            response.failures.push_back(error);
        }
    }
    // Calls a function of the providers, such as enumerateInstances, once for the path's class and once for each class
    // that is derived from it. Each call goes to the provider that publishes the class. Classes that no provider
    // publishes are skipped.
    template <class Function, class... Arguments>
    Response callForSubclasses(Function function, Context const& context, ObjectPath const& path,
                               Arguments... arguments);

    // Converts an instance of CIM_IndicationSubscription, and reads the filter to which it refers. Throws CimError if
    // the filter is missing or invalid.
    Subscription readSubscription(Instance const& instance) const;
    // Activates or deactivates the subscription's filter in all providers that publish the class of the subscription
    // or a subclass of it. The indications of a provider are enabled as long as it has an active filter. Logs errors of
    // providers.
    void setFilterActive(Context const& context, Subscription const& subscription, bool active);
    // Lets the provider send indications, or rejects them. Informs the provider about the change.
    void setIndicationsEnabled(Context const& context, LoadedProvider& provider, bool enabled);

    Registry const _registry;
    std::map<std::string, LoadedProvider> _providers; // by name
    RunningRequests _runningRequests;
    HostInstances _host;

    std::mutex _mutex; // protects _subscriptions, _activeFilterCounts, _alertingProviders and _indications
    std::vector<Subscription> _subscriptions;
    std::map<LoadedProvider*, unsigned> _activeFilterCounts;
    std::set<std::string> _alertingProviders; // the names of the providers whose indications are enabled
    std::vector<Instance> _indications;
};

} // namespace cimom
