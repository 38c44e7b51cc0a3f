// The object manager: knows the plug-ins of a folder, passes requests on to them and serves theirs.
#pragma once

#include "Gate.h"
#include "HostInstances.h"
#include "LoadedProvider.h"
#include "Registry.h"

#include <map>

namespace cimom {

// What several providers answered together, and what went wrong at some of them.
struct Answers {
    std::vector<Value> objects;
    std::vector<CimError> failures;

    template <class Wanted>
    std::vector<Wanted> all() const
    {
        std::vector<Wanted> found;
        for (auto const& object : objects) {
            if (auto const* wanted = object.as<Wanted>())
                found.push_back(*wanted);
        }
        return found;
    }
};

// Requests may come from several threads, and from plug-ins inside a request; no lock is held while a plug-in runs.
// Except where Answers tell it, a failure is thrown as CimError. A null property list asks for all properties.
class ObjectManager {
public:
    // Throws std::runtime_error when a registration can't be used.
    explicit ObjectManager(std::filesystem::path const& plugins);
    ~ObjectManager(); // waits for the requests that run, then cleans the plug-ins up

    Registry const& registry() const { return _registry; }
    bool hasNameSpace(std::string const& name) const;
    // Tells it as a fault when a plug-in delivers something of a class that its registration lacks.
    void checkRegistration(std::string const& className) const;

    Instance getInstance(Context const& context, ObjectPath const& path, char const** properties = nullptr);
    ObjectPath createInstance(Context const& context, ObjectPath const& path, Instance const& instance);
    void modifyInstance(Context const& context, ObjectPath const& path, Instance const& instance,
                        char const** properties = nullptr);
    void deleteInstance(Context const& context, ObjectPath const& path);
    Value invokeMethod(Context const& context, ObjectPath const& path, char const* method, Args const& in, Args& out);

    // With the instances of all subclasses. Each provider is asked by the names of its own classes.
    Answers enumerateInstances(Context const& context, ObjectPath const& path, char const** properties = nullptr);
    Answers enumerateInstanceNames(Context const& context, ObjectPath const& path);

    // One of the four association requests, whose first argument after the path is the association class, if any.
    template <class Request, class... Arguments>
    Answers associated(Request request, Context const& context, ObjectPath const& path, char const* associationClass,
                       Arguments... arguments)
    {
        Answers answers;
        for (auto* provider : associationProviders(path, associationClass))
            ask(answers, *provider, request, context, path, associationClass, arguments...);
        return answers;
    }

    // Lets a provider send indications, subscription or not.
    void enableIndications(Context const& context, std::string const& provider);
    void deliverIndication(std::string const& nameSpace, Instance const& indication);
    std::vector<Instance> takeIndications(); // those that a subscription asked for, since the last call

private:
    struct Subscription {
        ObjectPath path;
        std::string nameSpace;
        std::string className;
        SelectExp filter;
    };

    void requireClass(std::string const& className) const;
    LoadedProvider* providerOf(ObjectPath const& path); // null: the host itself answers
    std::vector<LoadedProvider*> publishers(std::string const& nameSpace, std::string const& className);
    std::vector<LoadedProvider*> associationProviders(ObjectPath const& path, char const* associationClass);
    std::vector<Instance> hostInstances(ObjectPath const& path) const;

    // Every request passes into a plug-in through here.
    template <class Request, class... Arguments>
    void call(LoadedProvider& provider, Request request, Context const& context, Arguments... arguments)
    {
        Gate::Passage const passage(_gate);
        provider.call(request, context, arguments...);
    }

    // A request with a path and answers: of one provider, or one of several.
    template <class Request, class... Arguments>
    std::vector<Value> ask(LoadedProvider& provider, Request request, Context const& context, ObjectPath const& path,
                           Arguments... arguments)
    {
        std::vector<Value> answers;
        Result const result(answers);
        call(provider, request, context, &result, &path, arguments...);
        return answers;
    }
    template <class Request, class... Arguments>
    void ask(Answers& answers, LoadedProvider& provider, Request request, Context const& context,
             ObjectPath const& path, Arguments... arguments)
    {
        try {
            Result const result(answers.objects);
            call(provider, request, context, &result, &path, arguments...);
        } catch (CimError const& error) {
            answers.failures.push_back(error);
        }
    }
    template <class Request, class... Arguments>
    Answers askSubclasses(Request request, Context const& context, ObjectPath const& path, Arguments... arguments);

    Subscription subscriptionOf(Instance const& instance) const;
    void setFilter(Context const& context, Subscription const& subscription, bool active);

    CMPIBroker const _broker;
    Registry const _registry;
    std::map<std::string, LoadedProvider> _providers;
    Gate _gate;
    HostInstances _host;

    std::mutex _mutex; // of what follows
    std::vector<Subscription> _subscriptions;
    std::map<LoadedProvider*, unsigned> _filters; // the active ones of each provider
    std::vector<Instance> _indications;
};

} // namespace cimom
