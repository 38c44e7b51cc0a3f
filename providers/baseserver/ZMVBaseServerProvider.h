#pragma once

#include "AddOpStatusInstanceResult.h"
#include "BackgroundTask.h"
#include "PolledValue.h"
#include "Provider.h"
#include "ServerData.h"
#include "baseServerAlerts.h"

#include <ctime>
#include <optional>

namespace ZMV {

class ZMV_ComputerSystem;

// Publishes the server itself. The other providers post the status of their areas, such as cooling, to this provider,
// which combines them into the status of the server.
class ZMVBaseServerProvider final : public AlertingProvider {
public:
    ZMVBaseServerProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    // enumInstances, getInstance and associators add the posted statuses to the instance of the computer system.
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void associators(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                     CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                     CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    // Sends the alert that the providers have been stopped.
    void cleanup(CmpiCpp::CmpiContext const& context, bool terminating) override;

private:
    struct Hypervisor {
        std::string caption;
        time_t lastStartTime = 0;
    };

    // Sends the name of the host to the management processor (MP) if this hasn't been done since the name last changed.
    // If this fails, the next pass tries again. Does nothing without the driver of the management processor.
    void _setHostNameInMP();
    // Returns the running hypervisor, not the one in the alternate boot bank. Returns an empty object if the host isn't
    // a hypervisor, and std::nullopt if the object manager can't report it.
    std::optional<Hypervisor> _getHypervisorIdentity(CmpiCpp::CmpiContext const& context);

    void _queryObjectManager(CmpiCpp::CmpiContext const& context) override;
    bool _cmpiManagedInstanceFactory() override;
    // Updates _serverData. Returns false if some data could not be read.
    bool readServerData();
    // Moves the shutdown cause and the POST errors from _serverData to _shutdownCause and _postErrors, where they stay
    // until a pass reports them. So each event is reported only once, even if the server data is read again.
    void moveBootEvents();
    void publishServer();
    // Publishes the firmware images that are not published yet. Returns false if some images could not be read.
    bool publishFirmware();

    void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                              CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result) override;
    // Stores the status that another provider has posted.
    uint32_t postStatus(CmpiCpp::CmpiArgs const& in);
    // Returns an object that adds the posted statuses to the computer system, and delivers all instances to the result.
    AddOpStatusInstanceResult makeResultWithStatuses(CmpiCpp::CmpiInstanceResult& result);
    // Stores the test event for the next pass with alerts enabled, which sends it. Returns 0, or 3 if an earlier test
    // event has not been sent yet.
    uint32_t sendTestIndication(CmpiCpp::CmpiArgs const& in);

    uint32_t _backgroundWorker(Pass& pass) override;

    std::unique_ptr<ComputerSystemMRA> const _computerSystemMRA;
    ServerData const _serverData;
    PolledValue<Hypervisor> _hypervisor;
    PolledValue<std::string> _hostNameInMP; // the name that the management processor has accepted last
    PolledOperation _firmwareInventory;     // the attempts to open the list of firmware images
    bool _hasServerData = false;
    bool _hasFirmware = false;
    ZMV_ComputerSystem* _system = nullptr;
    unsigned int _publishedImageCount = 0; // number of published firmware images

    // Protects _postedStatuses. Providers that post a status must not wait for requests, which hold another mutex.
    std::mutex _statusMutex;
    PostedStatuses _postedStatuses;
    PolledOperation _bmcCheck; // the attempts to open the BMC and its event log
    // False if the server has a BMC that doesn't respond. Then some fans and power supplies may not have been found,
    // since only the BMC knows them.
    std::atomic<bool> _areAllSubsystemsFound = true;

    // The events that the next pass with alerts enabled has to report.
    bool _startupIndicationSent = false;
    shutdownCauseEnum _shutdownCause = shutdownCauseEnum::none;
    PostErrors _postErrors;
    std::atomic<uint32_t> _pendingTestEventId = 0;

    // These tasks may take minutes. Passes wait at most 10 seconds for each. They must be the last members: their
    // destructors wait for their threads, which use the other members.
    BackgroundTask<std::string> _hostNameSetter;
    BackgroundTask<bool> _bmcChecker; // returns true if the BMC responds
};

} // namespace ZMV
