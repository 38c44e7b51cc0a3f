// The layers between the object manager and a provider. A request passes through them in this order:
// 1. LoggedProvider logs the request and its results. If the request only reads data, it gets a thread of its own.
// 2. AutostartDecorator creates the provider if it doesn't exist yet. This layer only exists
//    if the provider ZMVExecutive regularly calls this provider to check the hardware.
// 3. PerfmonDecorator logs how long the request takes. This layer only exists if the measurement is enabled.
//
// Each layer owns the next one.
#pragma once

#include "CmpiCpp.h"
#include "Logger.h"

#include <functional>
#include <memory>

namespace ZMV {

// Creates the next layer, or the provider itself. Throws an exception on failure.
using ProviderFactory = std::function<std::unique_ptr<CmpiCpp::CmpiProvider>(Logger const& logger)>;

// These functions cast a provider to one of its interfaces. They throw CMPI_RC_ERROR_SYSTEM if the provider doesn't
// have the interface.
CmpiCpp::CmpiInstanceProvider* asInstanceProvider(CmpiCpp::CmpiProvider* provider);
CmpiCpp::CmpiMethodProvider* asMethodProvider(CmpiCpp::CmpiProvider* provider);
CmpiCpp::CmpiAssociationProvider* asAssociationProvider(CmpiCpp::CmpiProvider* provider);
CmpiCpp::CmpiIndicationProvider* asIndicationProvider(CmpiCpp::CmpiProvider* provider);

// Base class of the layers. It passes each request on to the next layer, or to the provider if there is no further
// layer.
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
    // Returns the next layer, or the provider if there is no further layer.
    virtual CmpiCpp::CmpiProvider* getInnerProvider() = 0;

    // Passes a request on to the next layer by calling request(). Override this function to do something before and
    // after each request. `operation` is the name of the interface function, such as "getInstance".
    virtual void runRequest(char const* operation, std::function<void()> const& request);
};

} // namespace ZMV
