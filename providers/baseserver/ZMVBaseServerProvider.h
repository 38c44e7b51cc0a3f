#pragma once

#include "AddOpStatusInstanceResult.h"
#include "BackgroundTask.h"
#include "PolledValue.h"
#include "Provider.h"
#include "ServerFacts.h"
#include "baseServerAlerts.h"

#include <ctime>
#include <optional>

namespace ZMV {

class ZMV_ComputerSystem;

// Publishes the server itself, with the status that the other providers post of their parts.
class ZMVBaseServerProvider final : public AlertingProvider {
public:
    ZMVBaseServerProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    // These, by which clients get instances, show the posted status on the computer system.
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void associators(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                     CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                     CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void cleanup(CmpiCpp::CmpiContext const& context, bool terminating) override;

private:
    struct Hypervisor {
        std::string caption;
        time_t lastStartTime = 0;
    };

    void _setHostNameInMP();
    // Nothing when the host did not answer.
    std::optional<Hypervisor> _getHypervisorIdentity(CmpiCpp::CmpiContext const& context);

    void _queryObjectManager(CmpiCpp::CmpiContext const& context) override;
    bool _cmpiManagedInstanceFactory() override;
    bool gatherFacts();
    void takeBootEvents();
    void publishServer();
    bool publishFirmware();

    void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                              CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result) override;
    uint32_t postStatus(CmpiCpp::CmpiArgs const& in);
    AddOpStatusInstanceResult addStatusTo(CmpiCpp::CmpiInstanceResult& result);
    uint32_t sendTestIndication(CmpiCpp::CmpiArgs const& in);

    uint32_t _backgroundWorker(Pass& pass) override;

    std::unique_ptr<ComputerSystemMRA> const _computerSystemMRA;
    ServerFacts const _facts;
    PolledValue<Hypervisor> _hypervisor;
    PolledValue<std::string> _hostNameInMP;
    PolledOperation _firmwareInventory;
    bool _hasFacts = false;
    bool _hasFirmware = false;
    ZMV_ComputerSystem* _system = nullptr;
    unsigned int _images = 0; // of firmware, that are published

    std::mutex _statusMutex; // of _classStatus: who posts a status waits for no request
    ClassStatus _classStatus;
    PolledOperation _bmc;                  // to open it and its event log
    std::atomic<bool> _areAllFound = true; // its subsystems, as far as the last pass knows

    // What the next passes have to tell.
    bool _startupIndicationSent = false;
    shutdownCauseEnum _shutdownCause = shutdownCauseEnum::none;
    PostErrors _postErrors;
    std::atomic<uint32_t> _pendingTestEventId = 0;

    // For the passes, which don't wait long; they end before the others.
    BackgroundTask<std::string> _hostNameSetter;
    BackgroundTask<bool> _bmcReader; // whether it answers
};

} // namespace ZMV
