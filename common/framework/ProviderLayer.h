// The chain between the object manager and a provider: logging, then start on demand, then (optionally) timing. Each
// layer owns the one inside it and passes on what it does not answer itself.
#pragma once

#include "CmpiCpp.h"
#include "Logger.h"

#include <functional>
#include <memory>

namespace ZMV {

// Builds the next layer of a chain, or throws.
using ProviderFactory =
    std::function<std::unique_ptr<CmpiCpp::CmpiProvider>(CmpiCpp::CmpiBroker const& broker, Logger const& logger)>;

// The provider seen as one of its interfaces; throws status 100 when it lacks it.
CmpiCpp::CmpiInstanceProvider* asInstanceProvider(CmpiCpp::CmpiProvider* provider);
CmpiCpp::CmpiMethodProvider* asMethodProvider(CmpiCpp::CmpiProvider* provider);
CmpiCpp::CmpiAssociationProvider* asAssociationProvider(CmpiCpp::CmpiProvider* provider);
CmpiCpp::CmpiIndicationProvider* asIndicationProvider(CmpiCpp::CmpiProvider* provider);

// Passes every request on to the provider inside.
class ProviderLayer : public CmpiCpp::CmpiInstanceProvider,
                      public CmpiCpp::CmpiMethodProvider,
                      public CmpiCpp::CmpiAssociationProvider,
                      public CmpiCpp::CmpiIndicationProvider {
public:
    void enumInstanceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                           CmpiCpp::CmpiObjectPathResult& result) override;
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void createInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, CmpiCpp::CmpiObjectPathResult& result) override;
    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;
    void deleteInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path) override;
    void execQuery(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, std::string const& query,
                   std::string const& language, CmpiCpp::CmpiObjectPathResult& result) override;

    int unloadOK(CmpiCpp::CmpiContext const& context) override;
    void cleanup(CmpiCpp::CmpiContext const& context, bool terminating) override;

    void invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;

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

    void authorizeFilter(CmpiCpp::CmpiContext const& context, _CMPISelectExp const* filter,
                         std::string const& className, CmpiCpp::CmpiObjectPath const& path,
                         std::string const& owner) override;
    void mustPoll(CmpiCpp::CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                  CmpiCpp::CmpiObjectPath const& path) override;
    void activateFilter(CmpiCpp::CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                        CmpiCpp::CmpiObjectPath const& path, bool first) override;
    void deactivateFilter(CmpiCpp::CmpiContext const& context, _CMPISelectExp const* filter,
                          std::string const& className, CmpiCpp::CmpiObjectPath const& path, bool last) override;
    void enableIndications(CmpiCpp::CmpiContext const& context) override;
    void disableIndications(CmpiCpp::CmpiContext const& context) override;

protected:
    // The provider that answers the next request; null only for a layer that was never completed.
    virtual CmpiCpp::CmpiProvider* inner() = 0;

    // Runs one request to the end; a layer puts around it what it is there for.
    virtual void runRequest(char const* operation, std::function<void()> const& request);
};

} // namespace ZMV
