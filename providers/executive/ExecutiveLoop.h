#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "ZMV_ExecutiveStatus.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <future>
#include <map>
#include <mutex>
#include <stop_token>
#include <string>
#include <vector>

namespace ZMV {

// A provider that the executive calls regularly. Its autostart instance, a CIM instance of a subclass of ZMV_AutoStart,
// describes how to call it.
struct ExecutiveWorker {
    std::string providerName;
    std::string className; // the class of the autostart instance
    std::string methodNameSpace;
    uint16_t pollInterval; // in ticks of one second
    // The number of ticks since the last call has ended. Before the first call, this number doesn't start from 0, but
    // from the property "WorkerPollIntervalStagger" of the autostart instance. The greater this property, the earlier
    // the first call.
    uint32_t ticksSinceLastCall;
    ZMV_ExecutiveStatus* status; // owned by ExecutiveLoop
    std::future<void> call = {}; // the last call, which may still be running
    unsigned int callTicks = 0;  // for how many ticks this call has been running
};

// Finds the workers, which are the providers that want to be called regularly, and calls each of them at its interval.
// Also creates a subscription to alerts, because providers can't send alerts without a subscription.
class ExecutiveLoop {
public:
    static constexpr std::chrono::seconds tickLength{1};

    ExecutiveLoop(CMPIBroker const* broker, Logger const& logger);

    // Calls all workers whose interval has passed. If no workers are known yet, searches for workers instead. Must be
    // called every second, always on the same thread.
    //
    // The workers are called one after another. A call that takes more than a second continues on its own thread while
    // the next workers are called. Failures are logged, and the remaining workers are still called. In the first 30
    // seconds, no worker is called until the subscription to alerts has been created.
    void tick(CmpiCpp::CmpiContext const& context, std::stop_token const& stop);

    // Calls `query` with the collection of all ZMV_ExecutiveStatus instances, and returns the result of `query`. Can be
    // called on any thread, even while workers are being called.
    template <class Query>
    auto queryStatuses(Query const& query) const
    {
        std::lock_guard const lock(_mutex);
        return query(_statuses);
    }

private:
    // Removes all workers and their statuses if the host has a new name. tick() then searches for the workers again.
    // Does nothing while a worker is being called.
    void removeWorkersIfHostNameChanged();
    void findWorkers(CmpiCpp::CmpiContext const& context);
    void addWorker(CmpiCpp::CmpiInstance const& autostart);
    void startCallAndWaitBriefly(CmpiCpp::CmpiContext const& context, ExecutiveWorker& worker);
    void callWorker(CmpiCpp::CmpiContext const& context, ExecutiveWorker const& worker);
    // While the hardware of a worker hangs, the worker can't report a status. Sends a status to the base server
    // provider on behalf of the worker, so that the status of the server isn't "OK".
    void postWorkerStatus(CmpiCpp::CmpiContext const& context, ExecutiveWorker const& worker, operationalStatus status);
    // Runs a function, catches its exceptions and logs its failure. If functions with the same description fail
    // repeatedly for the same reason, only the first failure is logged. The description is part of the log message.
    CallResult runAndLogFailure(std::string const& description, std::function<void()> const& function);

    CMPIBroker const* const _broker;
    Logger _logger;
    std::string _hostName;
    unsigned int _tick = 0;
    bool _isSubscribed = false;

    mutable std::mutex _mutex;                    // protects _failures and _statuses, which several threads use
    std::map<std::string, std::string> _failures; // maps the description of a failing function to the reason
    CmpiManagedInstanceCollection _statuses;

    // Must be the last member, so that it is destroyed first: its destructor waits for running calls, which use the
    // other members.
    std::vector<ExecutiveWorker> _workers;
};

} // namespace ZMV
