// The four interfaces of a provider. The object manager's C requests arrive here as virtual calls, several at once on
// its own threads. A thrown CmpiStatus becomes the request's status, any other exception status 100 with its text. What
// a provider does not override answers status 7, not supported.
#pragma once

#include "CmpiResults.h"

#include <atomic>

namespace CmpiCpp {

// Base of all four: one per provider object, however many interfaces it has.
class CmpiProvider {
public:
    CmpiProvider() = default;
    CmpiProvider(CmpiProvider const&) = delete;
    CmpiProvider& operator=(CmpiProvider const&) = delete;
    virtual ~CmpiProvider() = default;

    virtual CMPIBroker const* getBroker();
    virtual int unloadOK(CmpiContext const& context); // 0: may be unloaded, 1: not now, 2: never
    virtual void cleanup(CmpiContext const& context, bool terminating);

    // One reference for each function table handed out. The object manager gives them back one by one; with the last
    // the provider is cleaned up and deleted. While it must not be unloaded, the answer is status 50 (not now) or 51
    // (never) and the reference stays; a provider whose cleanup fails is not deleted.
    void incRefcount() { ++_references; }
    CMPIStatus release(CmpiContext const& context, bool terminating);

private:
    std::atomic<int> _references = 0;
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

} // namespace CmpiCpp
