#pragma once

#include "AutostartInstance.h"
#include "ProviderLayer.h"

#include <atomic>
#include <memory>
#include <mutex>

namespace ZMV {

// A layer (see ProviderLayer.h) that creates the provider only when it is needed. The layer itself handles requests for
// the autostart instance. All other requests are passed to the provider, and the first of them creates it. If the
// provider can't be created, the request fails, and the next request tries again.
class AutostartDecorator : public ProviderLayer {
public:
    AutostartDecorator(Logger const& logger, Worker const& worker, ProviderFactory factory);

    void enumInstanceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                           CmpiCpp::CmpiObjectPathResult& result) override;
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;

    // The following functions don't create the provider.
    int unloadOK(CmpiCpp::CmpiContext const& context) override;
    void cleanup(CmpiCpp::CmpiContext const& context, bool terminating) override;

protected:
    // Creates the provider if it doesn't exist yet.
    CmpiCpp::CmpiProvider* getInnerProvider() override;

private:
    Logger const _logger;
    AutostartInstance const _autostartInstance;
    ProviderFactory const _factory;
    std::mutex _providerMutex; // protects _provider
    std::unique_ptr<CmpiCpp::CmpiProvider> _provider;
    // The same pointer as _provider. Functions can read it without waiting for _providerMutex, which stays locked while
    // the provider is being created.
    std::atomic<CmpiCpp::CmpiProvider*> _createdProvider = nullptr;
};

} // namespace ZMV
