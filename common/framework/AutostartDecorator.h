#pragma once

#include "AutostartInstance.h"
#include "ProviderLayer.h"

#include <atomic>
#include <memory>
#include <mutex>

namespace ZMV {

// Lets a plug-in be there without its provider: answers for the autostart instance itself, and builds the provider with
// the first request that needs it. A start that fails is tried again with the next one.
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

    // None of these starts the provider.
    CMPIBroker const* getBroker() override;
    int unloadOK(CmpiCpp::CmpiContext const& context) override;
    void cleanup(CmpiCpp::CmpiContext const& context, bool terminating) override;

protected:
    CmpiCpp::CmpiProvider* inner() override;

private:
    CmpiCpp::CmpiBroker _broker;
    Logger const _logger;
    AutostartInstance const _autostartInstance;
    ProviderFactory const _factory;
    std::mutex _startMutex;
    std::unique_ptr<CmpiCpp::CmpiProvider> _provider;
    std::atomic<CmpiCpp::CmpiProvider*> _started = nullptr; // _provider, for those who don't wait for a start
};

} // namespace ZMV
