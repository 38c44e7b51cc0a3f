#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "CmpiProviders.h"
#include "Element.h"
#include "HardwareMutex.h"
#include "Pass.h"
#include "Records.h"

#include <atomic>
#include <chrono>
#include <future>
#include <mutex>
#include <optional>
#include <thread>

namespace ZMV {

// Base class of all providers except ZMVExecutive. It handles requests of clients for the instances that the derived
// class has published.
//
// The provider ZMVExecutive regularly calls the CIM method "PerformWork" of each other provider. Such a call starts a
// pass: it checks the hardware and raises alerts.
//
// The provider has a lock, so that only one request or pass at a time uses the instances. The lock is released before a
// request reads instances of other providers, and before the alerts of a pass are sent.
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

    // Handles a call of a CIM method. "PerformWork" runs a pass and returns the result of _backgroundWorker(). All
    // other methods are handled by invokeProviderMethod().
    //
    // Only one pass of a provider runs at a time, on a thread of its own. If it takes longer than five seconds,
    // "PerformWork" fails with CMPI_RC_ERR_FAILED, and the pass continues. If the next pass takes so long, too, the
    // next call of "PerformWork" returns the result of the previous pass.
    void invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;

    // Waits until the current pass has ended.
    void cleanup(CmpiCpp::CmpiContext const& context, bool terminating) override;
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 2; } // never unload

protected:
    explicit Provider(Logger const& logger) : _logger(logger), _instances(logger) {}

    // Override this function to prepare data that requests need, but passes don't. Provider calls it at the beginning
    // of each request. The lock is free during the call, and several threads may call this function at the same time.
    virtual void prepareRequest() {}

    // Override this function to read data from the object manager for _cmpiManagedInstanceFactory() and
    // _backgroundWorker(). Provider calls it before it publishes the instances, and before each pass. The lock is free
    // during the call, and several threads may call this function at the same time.
    virtual void queryObjectManager(CmpiCpp::CmpiContext const&) {}

    // Publishes the instances of the hardware. Provider calls this function under the lock, before the first request or
    // pass. Returns true if all hardware could be read. Otherwise, each pass calls the function again until it returns
    // true. Such a repeated call must publish only hardware that hasn't been published yet.
    virtual bool _cmpiManagedInstanceFactory() = 0;

    // Does the work of a pass (see Pass). Returns the result of "PerformWork", which is 0 if the pass has succeeded.
    // Provider calls this function under the lock. Only one pass of the provider runs at a time.
    virtual uint32_t _backgroundWorker(Pass& pass) = 0;

    // Handles all CIM methods except "PerformWork". Provider calls this function without the lock. An override that
    // uses the published instances must call lockForRequest().
    virtual void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                                      CmpiCpp::CmpiMethodResult& result);
    // Returns the value that a client receives if it calls a CIM method that the provider doesn't have. Override this
    // function to return another value, or to throw an exception with throwMethodNotFound(). Only the default
    // implementation of invokeProviderMethod() calls this function.
    virtual uint32_t getUnknownMethodResult(CmpiCpp::CmpiName const&) const { return 1; }

    // Publishes the instances if this has not been done yet, locks them, and returns the lock. Each request that uses
    // the instances must begin with this call. Throws CmpiStatus if another thread has held the lock for too long,
    // because the hardware hangs.
    std::unique_lock<HardwareMutex> lockForRequest(CmpiCpp::CmpiContext const& context);

    // Calls publishInstances() and returns the instances that it has published. The provider needs this list for
    // devices that can be removed: when a device is removed, pass its instances to _instances.remove().
    template <class Function>
    CmpiManagedInstanceCollection::Members getInstancesPublishedBy(Function const& publishInstances)
    {
        auto const firstNew = _instances.size();
        publishInstances();
        return _instances.getMembersFrom(firstNew);
    }

    // Makes sure that the provider ZMVExecutive regularly starts passes, also after a crash of its process. Each
    // request and each pass calls this function. The first call starts the executive, and a thread that starts the
    // executive again if there are no passes.
    void startRegularPasses(CmpiCpp::CmpiContext const& context);

    // Creates an object that represents a CIM instance, and adds it to _instances, which owns the object. The
    // constructor gets a Publisher, followed by the arguments of this function.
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

    // Calls manageDynamic() of each published element, in the order in which the elements were published. The caller
    // must hold the lock.
    void updateElements(Pass& pass);

    Logger _logger;
    // The provider's lock. It protects _instances, and all other data that requests and passes share.
    HardwareMutex _mutex;
    CmpiManagedInstanceCollection _instances;

private:
    void readAndDeliverInstance(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                                CmpiCpp::CmpiObjectPath const& path) const;

    // Starts the executive, unless there was a pass in the last two minutes. The executive starts when it receives a
    // request for the class ZMV_AutoStartExecutive, which has no instances.
    void startExecutiveIfMissing(CmpiCpp::CmpiContext const& context);
    // Calls _cmpiManagedInstanceFactory(), and logs whether all hardware could be read. The caller must hold the lock.
    void publishHardware();
    uint32_t runPass(CmpiCpp::CmpiContext const& context);
    // Waits at most the time `maxWait` for the end of the current pass. Returns its result, or throws its exception.
    // Returns std::nullopt if there is no pass, or if it is still running. The caller must have locked _passMutex.
    std::optional<uint32_t> takePassResult(std::chrono::seconds maxWait);
    virtual bool areIndicationsEnabled() const { return false; }

    enum class Published { nothing, some, all };

    Published _published = Published::nothing;

    std::mutex _passMutex; // protects _pass
    // The current pass, or the last pass if "PerformWork" hasn't returned its result yet. Otherwise not valid.
    std::future<void> _pass;
    uint32_t _passResult = 0; // written by the thread of the pass, and valid when the pass has ended

    // If "PerformWork" isn't called before this time, the executive isn't running. Each call postpones the time.
    std::atomic<std::chrono::milliseconds> _passDeadline = std::chrono::milliseconds::min();
    std::atomic<int> _startAttempts = 0; // since the last call of "PerformWork"
    std::atomic<bool> _isWatching = false;
    std::jthread _watcher; // see startRegularPasses()
};

// Base class of providers that raise alerts. Alerts are enabled by activateFilter(), which the object manager calls
// when a client subscribes to alerts, or by enableIndications(). They stay enabled until disableIndications() is
// called, even if there is no subscription left.
//
// When a client subscribes to alerts, it has to wait until the object manager has created all providers that raise
// alerts. Therefore, constructors of derived classes must not access the hardware, and must not lock a mutex that other
// threads hold during such an access.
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
    void activateFilter(CmpiCpp::CmpiContext const& context, _CMPISelectExp const*, std::string const&,
                        CmpiCpp::CmpiObjectPath const&, bool) override;
    void deactivateFilter(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                          CmpiCpp::CmpiObjectPath const&, bool) override
    {
    }
    void enableIndications(CmpiCpp::CmpiContext const& context) override;
    void disableIndications(CmpiCpp::CmpiContext const&) override { _indicationsEnabled = false; }

protected:
    explicit AlertingProvider(Logger const& logger);

    // Raises an alert that only shows that the provider works. Does nothing if heartbeat alerts are disabled. Most
    // providers call this function in each pass.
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
