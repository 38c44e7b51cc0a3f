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

// Base class of the providers that publish hardware. It answers requests for the instances that the derived class has
// published. The executive regularly calls the CIM method "PerformWork" of each provider. Such a call is a pass: it
// checks the hardware and raises alerts.
//
// The instances are protected by the provider's lock, so that requests and passes use them one after another. The lock
// is released before a request reads instances of other providers, and before the alerts of a pass are sent.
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

    // The method "PerformWork" runs a pass and returns the result of _backgroundWorker(). For all other methods, calls
    // invokeProviderMethod().
    // If the calling thread is already running a pass of this provider, "PerformWork" fails with CMPI_RC_ERR_FAILED.
    // This happens if a receiver of alerts calls the method while it handles an alert of the pass.
    void invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;

    CMPIBroker const* getBroker() override;
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 2; } // never unload

protected:
    Provider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    // Called before each request, but not before a pass. The lock is free during the call, and several threads may call
    // this function at the same time.
    virtual void _prepareRequest() {}

    // Reads the data that _cmpiManagedInstanceFactory() and _backgroundWorker() need from the object manager. Called
    // before the first request and before each pass. The lock is free during the call, and several threads may call
    // this function at the same time.
    virtual void _queryObjectManager(CmpiCpp::CmpiContext const&) {}

    // Publishes the instances of the hardware. Called under the lock, before the first request or pass. Returns false
    // if some of the hardware could not be read. In this case, each pass calls this function again, which must then
    // publish only what is still missing.
    virtual bool _cmpiManagedInstanceFactory() = 0;

    // Does the work of a pass (see Pass). Returns the result of "PerformWork", which is 0 if the pass has succeeded.
    // Called under the lock. Only one pass of the provider runs at a time.
    virtual uint32_t _backgroundWorker(Pass& pass) = 0;

    // Handles all CIM methods except "PerformWork". Called without the lock. If a method needs the published instances,
    // it must call lockForRequest().
    virtual void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                                      CmpiCpp::CmpiMethodResult& result);
    // Returns the result of a method that the provider doesn't have. Override this function to return another number,
    // or to throw an exception with throwMethodNotFound(). Not used if invokeProviderMethod() is overridden.
    virtual uint32_t getUnknownMethodResult(CmpiCpp::CmpiName const&) const { return 1; }

    // Locks the published instances and returns the lock. Publishes the instances if this has not been done before.
    // Call this function at the beginning of each request that uses them.
    std::unique_lock<std::mutex> lockForRequest(CmpiCpp::CmpiContext const& context, bool isPass = false);

    // Calls publishInstances() and returns the instances that it has published. If they belong to a device that can be
    // removed, the provider can later pass them to _instances.remove().
    template <class Function>
    CmpiManagedInstanceCollection::Members getInstancesPublishedBy(Function const& publishInstances)
    {
        auto const firstNew = _instances.size();
        publishInstances();
        return _instances.getMembersFrom(firstNew);
    }

    // Creates an object that represents a CIM instance, and adds it to the collection, which owns it. The constructor
    // gets a Publisher and the arguments of this function.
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

    // Calls manageDynamic() of each published element, in the order in which they were published. The caller must hold
    // the lock.
    void updateElements(Pass& pass);

    Logger _logger;
    // The provider's lock. It protects _instances, and all other data that both requests and passes use.
    std::mutex _mutex;
    CmpiManagedInstanceCollection _instances;

private:
    void readAndDeliverInstance(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                                CmpiCpp::CmpiObjectPath const& path) const;

    uint32_t runPass(CmpiCpp::CmpiContext const& context);
    virtual bool areIndicationsEnabled() const { return false; }

    enum class Published { nothing, some, all };

    // A mutex that throws CmpiStatus if a thread locks it twice, instead of blocking the thread forever.
    class PassMutex {
    public:
        void lock();
        void unlock();

    private:
        std::mutex _mutex;
        std::atomic<std::thread::id> _owner;
    };

    Published _published = Published::nothing;
    PassMutex _passMutex; // locked during each pass
};

// Base class of providers that raise alerts. Alerts are enabled when a client subscribes to them, which calls
// activateFilter(), or when the object manager calls enableIndications(). They stay enabled until disableIndications()
// is called, even if there is no subscription left.
//
// The object manager creates all these providers when a client subscribes to alerts, and the client waits for it.
// Therefore, constructors of derived classes must not access the hardware.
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

    // Raises an alert that shows that the provider works. Does nothing if heartbeat alerts are disabled. Providers call
    // this function in each pass.
    void raiseHeartbeat(Pass& pass, AlertClass const& alertClass) const
    {
        if (_heartbeatEnabled)
            pass.raise(makeHeartbeatAlert(alertClass));
    }

    bool const _heartbeatEnabled; // see ZMVUtil::HeartBeatIndicationsEnabled()

    bool areIndicationsEnabled() const final { return _indicationsEnabled; }

private:
    std::atomic<bool> _indicationsEnabled = false;
};

} // namespace ZMV
