// The base classes of providers, one for each of the four CMPI interfaces. For each request, the object manager calls a
// virtual function. It may call several functions at the same time on different threads.
//
// To report an error, a function throws CmpiStatus. Any other exception is reported as CMPI_RC_ERROR_SYSTEM with its
// message. If a provider doesn't override the function for a request, the request fails with CMPI_RC_ERR_NOT_SUPPORTED.
#pragma once

#include "CmpiResults.h"

#include <atomic>
#include <functional>
#include <mutex>
#include <shared_mutex>

namespace ZMV::CmpiCpp {

// The common base class of the four interfaces. It is a virtual base class, so that a provider with several interfaces
// contains it only once.
class CmpiProvider {
public:
    CmpiProvider() = default;
    CmpiProvider(CmpiProvider const&) = delete;
    CmpiProvider& operator=(CmpiProvider const&) = delete;
    virtual ~CmpiProvider() = default;

    // Returns the broker that creates the error messages of this provider. If it is null, errors have no message.
    virtual CMPIBroker const* getBroker();
    // Returns whether the provider can be unloaded. 0: yes, 1: not now, 2: never.
    virtual int unloadOK(CmpiContext const& context);
    // Called before the provider is deleted. "terminating" is true if the object manager is shutting down.
    virtual void cleanup(CmpiContext const& context, bool terminating);
    // Waits until all running requests have ended. Then calls cleanup() and deletes the provider. If cleanup() throws
    // an exception, the provider isn't deleted.
    virtual void end(CmpiContext const& context, bool terminating);

    // Handles a request for instances or paths: calls the provider's function for the request.
    using Query = std::function<void(CmpiContext const&)>;
    // Calls query(context). Override this function to call the query on another thread, with a context for that thread.
    // The query may continue after this function has thrown an exception, because it only uses copies of the object
    // manager's data.
    virtual void runQuery(CmpiContext const& context, Query const& query);

    // Adds a reference. The object manager holds one reference for each interface of this provider that it uses.
    void incRefcount() { ++_references; }
    // Removes a reference. Unless "terminating" is true, first calls unloadOK(). If the provider can't be unloaded,
    // keeps the reference and returns CMPI_RC_DO_NOT_UNLOAD or CMPI_RC_NEVER_UNLOAD.
    //
    // After removing the last reference, calls end().
    CMPIStatus release(CmpiContext const& context, bool terminating);

    // The provider isn't deleted as long as somebody holds the returned lock. Each request holds such a lock, because
    // some object managers end a provider although it is still handling requests.
    [[nodiscard]] std::shared_lock<std::shared_mutex> preventDeletion() { return std::shared_lock(_deletionMutex); }

private:
    std::atomic<int> _references = 0;
    std::shared_mutex _deletionMutex;
};

class CmpiInstanceProvider : public virtual CmpiProvider {
public:
    CmpiInstanceProvider();

    virtual void enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                   CmpiObjectPathResult& result);
    virtual void enumInstances(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                               CmpiInstanceResult& result);
    virtual void getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                             CmpiInstanceResult& result);
    virtual void createInstance(CmpiContext const& context, CmpiObjectPath const& path, CmpiInstance const& instance,
                                CmpiObjectPathResult& result);
    virtual void modifyInstance(CmpiContext const& context, CmpiObjectPath const& path, CmpiInstance const& instance,
                                char const** properties);
    virtual void deleteInstance(CmpiContext const& context, CmpiObjectPath const& path);
    virtual void execQuery(CmpiContext const& context, CmpiObjectPath const& path, std::string const& query,
                           std::string const& language, CmpiObjectPathResult& result);

    CMPIInstanceMI* getInstanceMI() { return &_table; }

private:
    CMPIInstanceMI _table;
};

class CmpiMethodProvider : public virtual CmpiProvider {
public:
    CmpiMethodProvider();

    virtual void invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                              CmpiArgs const& in, CmpiMethodResult& result);

    CMPIMethodMI* getMethodMI() { return &_table; }

private:
    CMPIMethodMI _table;
};

class CmpiAssociationProvider : public virtual CmpiProvider {
public:
    CmpiAssociationProvider();

    virtual void associators(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                             CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                             char const** properties, CmpiInstanceResult& result);
    virtual void associatorNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                                 CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                                 CmpiObjectPathResult& result);
    virtual void references(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                            CmpiName const& role, char const** properties, CmpiInstanceResult& result);
    virtual void referenceNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                                CmpiName const& role, CmpiObjectPathResult& result);

    CMPIAssociationMI* getAssociationMI() { return &_table; }

private:
    CMPIAssociationMI _table;
};

class CmpiIndicationProvider : public virtual CmpiProvider {
public:
    CmpiIndicationProvider();

    virtual void authorizeFilter(CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                                 CmpiObjectPath const& path, std::string const& owner);
    virtual void mustPoll(CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                          CmpiObjectPath const& path);
    virtual void activateFilter(CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                                CmpiObjectPath const& path, bool first);
    virtual void deactivateFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                  std::string const& className, CmpiObjectPath const& path, bool last);
    virtual void enableIndications(CmpiContext const& context);
    virtual void disableIndications(CmpiContext const& context);

    CMPIIndicationMI* getIndicationMI() { return &_table; }

private:
    CMPIIndicationMI _table;
};

} // namespace ZMV::CmpiCpp
