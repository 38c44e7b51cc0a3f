#pragma once

#include "AutostartInstance.h"
#include "ProviderLayer.h"

#include <atomic>
#include <memory>
#include <mutex>

namespace ZMV {

// The layer that creates the provider as late as possible. It answers requests for the autostart instance itself. The
// first other request creates the provider. If that fails, the request fails, and the next one tries again.
class AutostartDecorator : public ProviderLayer {
public:
    AutostartDecorator(CmpiCpp::CmpiBroker const& broker, Logger const& logger, Worker const& worker,
                       ProviderFactory factory);

    void enumInstanceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                           CmpiCpp::CmpiObjectPathResult& result) override;
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;

    // These functions don't create the provider.
    CMPIBroker const* getBroker() override;
    int unloadOK(CmpiCpp::CmpiContext const& context) override;
    void cleanup(CmpiCpp::CmpiContext const& context, bool terminating) override;

protected:
    // Creates the provider if it doesn't exist yet.
    CmpiCpp::CmpiProvider* getInnerProvider() override;

private:
    CmpiCpp::CmpiBroker _broker;
    Logger const _logger;
    AutostartInstance const _autostartInstance;
    ProviderFactory const _factory;
    std::mutex _providerMutex; // protects _provider
    std::unique_ptr<CmpiCpp::CmpiProvider> _provider;
    // Points to the same object as _provider, or is null. It can be read without waiting for the mutex, which is locked
    // while the provider is being created.
    std::atomic<CmpiCpp::CmpiProvider*> _createdProvider = nullptr;
};

} // namespace ZMV
