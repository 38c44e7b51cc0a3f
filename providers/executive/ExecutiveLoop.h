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

// A provider that the executive calls regularly. Its autostart instance describes how to call it.
struct ExecutiveWorker {
    std::string providerName;
    std::string className; // of the autostart instance
    std::string methodNameSpace;
    uint16_t pollInterval; // in ticks, which are seconds
    // Ticks since the last call, except those in which the call was still running. The initial value is the property
    // "WorkerPollIntervalStagger": the greater it is, the earlier is the first call.
    uint32_t count;
    ZMV_ExecutiveStatus* status; // owned by ExecutiveLoop
    std::future<void> call = {}; // the last call, which may still be running
};

// Finds the workers, which are the providers that want to be called regularly, and calls each of them at its interval.
// Also keeps the alerts of all providers enabled.
class ExecutiveLoop {
public:
    static constexpr std::chrono::seconds tickLength{1};

    explicit ExecutiveLoop(Logger const& logger);

    // Calls all workers whose interval has passed. If no workers are known yet, searches for them instead. Must be
    // called every second, always on the same thread.
    //
    // The workers are called one after another. If a call takes more than a second, it continues on its own thread
    // while the other workers are called. Failures are logged and don't prevent the remaining work, with one exception:
    // in the first 30 seconds, no worker is called until the subscription to alerts has been created.
    void tick(CmpiCpp::CmpiContext const& context, std::stop_token const& stop);

    // Calls a function with the collection of all ZMV_ExecutiveStatus instances, one for each worker, and returns its
    // result. Can be called on any thread, and doesn't wait for calls of workers.
    template <class Query>
    auto queryStatuses(Query const& query) const
    {
        std::lock_guard const lock(_mutex);
        return query(_statuses);
    }

private:
    // Removes all workers and their statuses if the host has a new name, so that tick() searches for the workers again.
    // While a worker is being called, does nothing.
    void removeWorkersIfHostNameChanged();
    void findWorkers(CmpiCpp::CmpiContext const& context);
    void addWorker(CmpiCpp::CmpiInstance const& autostart);
    void startCall(CmpiCpp::CmpiContext const& context, ExecutiveWorker& worker);
    void callWorker(CmpiCpp::CmpiContext const& context, ExecutiveWorker const& worker);
    // Runs a function and catches its exceptions. Logs a failure unless the previous call with the same description has
    // failed for the same reason. The description is part of the log message.
    CallResult runAndLogFailure(std::string const& description, std::function<void()> const& function);

    Logger _logger;
    std::string _hostName;
    unsigned int _tick = 0;
    bool _isSubscribed = false;

    mutable std::mutex _mutex;                    // protects _failures and _statuses, which calls of workers use, too
    std::map<std::string, std::string> _failures; // the reasons of all current failures, by description
    CmpiManagedInstanceCollection _statuses;

    // Must be the last member: its destructor waits for the calls that are still running, and they use other members.
    std::vector<ExecutiveWorker> _workers;
};

} // namespace ZMV
