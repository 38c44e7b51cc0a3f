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

// A provider that wants to be called, as its autostart instance tells it.
struct ExecutiveWorker {
    std::string providerName;
    std::string className; // of the autostart instance
    std::string methodNameSpace;
    uint16_t pollInterval; // ticks from call to call
    uint32_t count;        // ticks since the last call
    ZMV_ExecutiveStatus* status;
    std::future<void> call = {}; // the last one, perhaps in progress
};

// What the executive does: finds the workers, calls each at its interval and keeps the providers' alerts enabled.
class ExecutiveLoop {
public:
    static constexpr std::chrono::seconds tickLength{1};

    explicit ExecutiveLoop(Logger const& logger);

    // The work of one second, always on the same thread. Failures are logged and keep nothing else from being done,
    // only the first half a minute waits for the subscription to alerts. The workers are called one after another; a
    // call that takes long goes on while the others are called.
    void tick(CmpiCpp::CmpiContext const& context, std::stop_token const& stop);

    // Asks the statuses, one for each worker. From any thread; nobody waits for a call in progress.
    template <class Request>
    auto ask(Request const& request) const
    {
        std::lock_guard const lock(_mutex);
        return request(_statuses);
    }

private:
    void followHostName();
    void discover(CmpiCpp::CmpiContext const& context);
    void addWorker(CmpiCpp::CmpiInstance const& autostart);
    void beginCall(CmpiCpp::CmpiContext const& context, ExecutiveWorker& worker);
    void call(CmpiCpp::CmpiContext const& context, ExecutiveWorker const& worker);
    CallResult attempt(std::string const& what, std::function<void()> const& step);

    Logger _logger;
    std::string _hostName;
    unsigned int _tick = 0;
    bool _subscribed = false;

    mutable std::mutex _mutex;                    // of the next two, which the calls use, too
    std::map<std::string, std::string> _failures; // what fails, and why: logged when it begins
    CmpiManagedInstanceCollection _statuses;

    std::vector<ExecutiveWorker> _workers; // their calls end before the others
};

} // namespace ZMV
