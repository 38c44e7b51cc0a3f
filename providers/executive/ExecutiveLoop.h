#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "ZMV_ExecutiveStatus.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <set>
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
    // When the first call after the last completed pass has begun. Empty if the last call has returned the result of a
    // pass. A call fails if the pass takes longer than a few seconds. A later call then returns the result.
    std::optional<std::chrono::milliseconds> waitingForPassSince = {};
};

// Finds the workers, which are the providers that want to be called regularly, and calls each of them at its interval.
// Also creates a subscription to alerts, because providers can't send alerts without a subscription.
class ExecutiveLoop {
public:
    static constexpr std::chrono::seconds tickLength{1};

    explicit ExecutiveLoop(Logger const& logger);

    // Calls all workers whose interval has passed. If no workers are known yet, searches for workers instead. Also
    // searches every five minutes, because other providers may have been added to the object manager or removed. If a
    // search fails, the next one follows after at most 30 seconds. Must be called every second, never on two threads at
    // the same time.
    //
    // The workers are called one after another. Failures are logged, and the remaining workers are still called. The
    // first calls begin when the subscription to alerts has been created, or after 30 seconds without a subscription.
    void tick(CmpiCpp::CmpiContext const& context);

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
    void removeWorkersIfHostNameChanged();
    // Adds all workers that aren't known yet. Removes those whose provider has been removed from the object manager. If
    // some workers can't be found, adds the others and then throws CmpiStatus.
    void findWorkers(CmpiCpp::CmpiContext const& context);
    // Adds the workers whose autostart instances belong to this class or its subclasses. Returns the names of all
    // providers that were found.
    std::set<std::string> findWorkers(CmpiCpp::CmpiContext const& context, char const* className);
    // Removes each worker that isn't in this list of provider names, unless its last call has returned a result.
    void removeWorkersExcept(std::set<std::string> const& names);
    // Returns the name of the provider.
    std::string addWorkerIfNew(CmpiCpp::CmpiInstance const& autostart);
    void callDueWorkers(CmpiCpp::CmpiContext const& context);
    void callWorker(CmpiCpp::CmpiContext const& context, ExecutiveWorker& worker);
    // Sends the status "unknown" to the base server provider on behalf of a worker that hangs. Otherwise, the status of
    // the server could stay "OK". The base server provider forgets the status after two minutes if it isn't sent again.
    void postUnknownStatus(CmpiCpp::CmpiContext const& context, ExecutiveWorker const& worker);
    // Runs a function, catches its exceptions and logs its failure. If functions with the same description fail
    // repeatedly for the same reason, only the first failure is logged. The description is part of the log message.
    CallResult runAndLogFailure(std::string const& description, std::function<void()> const& function);

    Logger _logger;
    std::string _hostName;
    unsigned int _tick = 0;
    bool _areAllWorkersKnown = false; // false if the last search has failed, at least for some workers
    bool _isSubscribed = false;

    mutable std::mutex _mutex;                    // protects _statuses, which requests of clients read
    std::map<std::string, std::string> _failures; // maps the description of a failing function to the reason
    CmpiManagedInstanceCollection _statuses;

    std::vector<ExecutiveWorker> _workers;
};

} // namespace ZMV
