#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "CmpiProviders.h"
#include "Element.h"
#include "Pass.h"
#include "Records.h"

#include <atomic>
#include <mutex>
#include <thread>

namespace ZMV {

// A provider that publishes a collection of instances and does its periodic work when the executive calls
// "PerformWork". Requests reach the collection under the provider's lock, one at a time, but ask other providers
// without it, and the alerts of a pass go out when it has let go of it.
class Provider : public CmpiCpp::CmpiInstanceProvider,
                 public CmpiCpp::CmpiAssociationProvider,
                 public CmpiCpp::CmpiMethodProvider {
public:
    void enumInstanceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                           CmpiCpp::CmpiObjectPathResult& result) override;
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;

    void associators(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                     CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                     CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void associatorNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                         CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                         CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole,
                         CmpiCpp::CmpiObjectPathResult& result) override;
    void references(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                    CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role, char const** properties,
                    CmpiCpp::CmpiInstanceResult& result) override;
    void referenceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                        CmpiCpp::CmpiObjectPathResult& result) override;

    // "PerformWork" answers the result of the pass; other methods are the provider's own. Whom a pass waits for, like a
    // consumer that is just given its alert, can't have another one: status 1.
    void invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;

    CMPIBroker const* getBroker() override;
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 2; }

protected:
    Provider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    // What requests wait for and passes don't. Called without the lock, perhaps on several threads.
    virtual void _prepareRequest() {}

    // What the next one and a pass need to know of the object manager. Called before them without the lock, perhaps on
    // several threads.
    virtual void _queryObjectManager(CmpiCpp::CmpiContext const&) {}

    // Publishes what the hardware has, before the first request, under the lock. False when something could not be
    // read: then each pass calls it again, for what is still missing.
    virtual bool _cmpiManagedInstanceFactory() = 0;

    // One pass of the worker, which begins under the lock. Passes never overlap.
    virtual uint32_t _backgroundWorker(Pass& pass) = 0;

    // Any method but "PerformWork". Called without the lock: one that needs the instances calls lockForRequest.
    virtual void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                                      CmpiCpp::CmpiMethodResult& result);
    // What a provider without methods of its own answers, unless it calls throwMethodNotFound.
    virtual uint32_t getUnknownMethodResult(CmpiCpp::CmpiName const&) const { return 1; }

    // The lock, with everything published. Every request begins with it.
    std::unique_lock<std::mutex> lockForRequest(CmpiCpp::CmpiContext const& context, bool isPass = false);

    // What the work publishes: for things that come and go.
    template <class Work>
    CmpiManagedInstanceCollection::Members getInstancesPublishedBy(Work const& work)
    {
        auto const firstNew = _instances.size();
        work();
        return _instances.getMembersFrom(firstNew);
    }

    // Makes an instance and hands it to the collection.
    template <class Instance, class... Arguments>
    Instance& publish(Arguments&&... arguments)
    {
        return publishIn<Instance>(rootNameSpace, std::forward<Arguments>(arguments)...);
    }
    template <class Instance, class... Arguments>
    Instance& publishIn(char const* nameSpace, Arguments&&... arguments)
    {
        auto* const instance = new Instance(Publisher{_logger, nameSpace}, std::forward<Arguments>(arguments)...);
        _instances.createInstance(instance);
        return *instance;
    }

    // Lets each element follow its hardware, in the collection's order. Needs the lock.
    void updateElements(Pass& pass);

    Logger _logger;
    std::mutex _mutex; // the lock: of the collection, and of what requests and passes share besides
    CmpiManagedInstanceCollection _instances;

private:
    void deliverInstanceOfOtherProvider(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                                        CmpiCpp::CmpiObjectPath const& path) const;

    uint32_t runPass(CmpiCpp::CmpiContext const& context);
    virtual bool areIndicationsEnabled() const { return false; }

    enum class Published { nothing, some, all };

    // Throws when a thread would wait for itself.
    class PassMutex {
    public:
        void lock();
        void unlock();

    private:
        std::mutex _mutex;
        std::atomic<std::thread::id> _owner;
    };

    Published _published = Published::nothing;
    PassMutex _passMutex;
};

// A provider that raises alerts: from the first filter, or from enableIndications, until disableIndications. The end of
// a filter leaves them on. Whoever subscribes to alerts waits until all of these are made, so constructors ask no
// hardware.
class AlertingProvider : public Provider, public CmpiCpp::CmpiIndicationProvider {
public:
    void authorizeFilter(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                         CmpiCpp::CmpiObjectPath const&, std::string const&) override
    {
    }
    void mustPoll(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                  CmpiCpp::CmpiObjectPath const&) override
    {
    }
    void activateFilter(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                        CmpiCpp::CmpiObjectPath const&, bool) override
    {
        _indicationsEnabled = true;
    }
    void deactivateFilter(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                          CmpiCpp::CmpiObjectPath const&, bool) override
    {
    }
    void enableIndications(CmpiCpp::CmpiContext const&) override { _indicationsEnabled = true; }
    void disableIndications(CmpiCpp::CmpiContext const&) override { _indicationsEnabled = false; }

protected:
    AlertingProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    // The alert with each pass that root may want to have.
    void raiseHeartbeat(Pass& pass, AlertClass const& alertClass) const
    {
        if (_heartbeatEnabled)
            pass.raise(makeHeartbeatAlert(alertClass));
    }

    bool const _heartbeatEnabled;

    bool areIndicationsEnabled() const final { return _indicationsEnabled; }

private:
    std::atomic<bool> _indicationsEnabled = false;
};

} // namespace ZMV
