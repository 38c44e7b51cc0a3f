#pragma once

#include "AddOpStatusInstanceResult.h"
#include "BackgroundTask.h"
#include "PolledValue.h"
#include "Provider.h"
#include "ServerData.h"
#include "baseServerAlerts.h"
#include "hostTime.h"

#include <chrono>
#include <ctime>
#include <mutex>
#include <optional>

namespace ZMV {

class ZMV_ComputerSystem;

// Publishes the server itself. Most other providers post the status of their area, such as cooling. This provider
// combines the posted statuses into the status of the server.
class ZMVBaseServerProvider final : public AlertingProvider {
public:
    explicit ZMVBaseServerProvider(Logger const& logger);

    // enumInstances, getInstance and associators add the posted statuses to the instance of the computer system.
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void associators(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                     CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                     CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    // Called by the object manager before this provider is deleted. Sends the alert `providersStopped` if the object
    // manager is shutting down and alerts are enabled.
    void cleanup(CmpiCpp::CmpiContext const& context, bool terminating) override;

private:
    struct Hypervisor {
        std::string caption;
        time_t lastStartTime = 0;
    };

    // Sends the name of the host to the management processor (MP), unless the MP has already accepted this name. If
    // sending fails, the next pass tries again. Does nothing if the driver of the MP is not installed.
    void _setHostNameInMP();
    // Queries the object manager for the running hypervisor. Returns an empty object if the host isn't a hypervisor,
    // and std::nullopt if the query fails.
    std::optional<Hypervisor> _getHypervisorIdentity(CmpiCpp::CmpiContext const& context);

    void queryObjectManager(CmpiCpp::CmpiContext const& context) override;
    bool _cmpiManagedInstanceFactory() override;
    // Reads the data of the server into _serverData. Returns false if some data could not be read.
    bool readServerData();
    // Moves the cause of the last shutdown and the errors of the power-on self-test from _serverData to _shutdownCause
    // and _postErrors. A pass raises alerts for these events and removes them. Because _serverData no longer contains
    // the events, each event is reported only once, even if the server data is read again.
    void takeBootEventsFromServerData();
    void publishServer();
    // Publishes the firmware images that are not published yet. Returns false if some images could not be read.
    bool publishFirmware();

    void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                              CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result) override;
    // Stores the status that another provider has posted. Returns the result of the CIM method, which is always 0.
    uint32_t postStatus(CmpiCpp::CmpiArgs const& in);
    void removeExpiredStatuses(); // The caller must have locked _statusMutex.
    // Returns a wrapper for the result of a request. The wrapper adds the posted statuses to the instance of the
    // computer system. Other instances are not changed.
    AddOpStatusInstanceResult makeResultWithStatuses(CmpiCpp::CmpiInstanceResult& result);
    // Stores the test event that a client has requested. The next pass with alerts enabled raises an alert for this
    // event. Returns 0, or 3 if an earlier test event is still pending.
    uint32_t sendTestIndication(CmpiCpp::CmpiArgs const& in);

    uint32_t _backgroundWorker(Pass& pass) override;

    std::unique_ptr<ComputerSystemMRA> const _computerSystemMRA;
    ServerData const _serverData;
    PolledValue<Hypervisor> _hypervisor;
    PolledValue<std::string> _hostNameInMP; // the last name that the management processor has accepted
    PolledOperation _firmwareInventory;     // stores whether the list of firmware images could be opened
    bool _hasServerData = false;
    bool _hasFirmware = false;
    ZMV_ComputerSystem* _system = nullptr;
    unsigned int _publishedFirmwareCount = 0;

    // Protects _postedStatuses. The provider's general mutex isn't suitable, because requests of clients hold that
    // mutex while they run. Other providers would have to wait for these requests before they could post their status.
    std::mutex _statusMutex;
    PostedStatuses _postedStatuses;
    // When the last pass has begun. Before the first pass, when this provider was created.
    std::atomic<std::chrono::seconds> _lastPassTime = host::getMonotonicSeconds();
    PolledOperation _bmcCheck; // stores whether the BMC and its event log respond
    // False if the server has a BMC that has never responded to a pass, or that hasn't responded to the last two
    // passes. Some fans and power supplies may be missing in this case, because only the BMC can list them.
    std::atomic<bool> _areAllSubsystemsFound = true;

    // Events that have not been reported yet. The next pass with alerts enabled raises alerts for them.
    bool _startupIndicationSent = false; // false: the alert about the start of the providers is pending
    shutdownCauseEnum _shutdownCause = shutdownCauseEnum::none;
    PostErrors _postErrors;
    std::atomic<uint32_t> _pendingTestEventId = 0;

    // These tasks may take minutes. A pass waits at most 10 seconds for each task. The tasks must be the last members,
    // so that they are destroyed first: their destructors wait for their threads, which use the other members.
    BackgroundTask<std::string> _hostNameSetter;
    BackgroundTask<bool> _bmcChecker; // returns true, or std::nullopt if the BMC doesn't respond
};

} // namespace ZMV
