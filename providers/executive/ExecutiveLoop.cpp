#include "ExecutiveLoop.h"

#include "AlertSubscription.h"
#include "CmpiMBService.h"
#include "ZMVUtil.h"
#include "attachedThread.h"
#include "hostTime.h"

#include <algorithm>
#include <optional>
#include <system_error>
#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

constexpr unsigned int subscriptionInterval = 30; // ticks, and as long the workers wait for it at most

template <class Value>
std::optional<Value> read(CmpiInstance const& instance, char const* property)
{
    try {
        return instance.getProperty(property).as<Value>();
    } catch (CmpiStatus const&) {
        return std::nullopt;
    }
}

bool isAtWork(ExecutiveWorker const& worker)
{
    return worker.call.valid() && worker.call.wait_for(std::chrono::seconds::zero()) != std::future_status::ready;
}

} // namespace

ExecutiveLoop::ExecutiveLoop(Logger const& logger)
    : _logger(logger), _hostName(ZMVUtil::getHostName()), _statuses(logger)
{
    _logger.appendLogSource(":ExecutiveLoop");
}

void ExecutiveLoop::tick(CmpiContext const& context, std::stop_token const& stop)
{
    // Before the first worker is called, or it would take for known what is broken already; and once more when all
    // others have started too.
    bool const isStarting = ++_tick < subscriptionInterval;
    if (_tick == subscriptionInterval || (!_subscribed && (isStarting || _tick % subscriptionInterval == 0)))
        _subscribed = attempt("subscription to alerts", [&] { AlertSubscription(context, _logger).ensure(); }) ==
                      CallResult::succeeded;
    if (!_subscribed && isStarting)
        return;
    followHostName();
    if (_workers.empty()) {
        attempt("search for workers", [&] { discover(context); });
        return;
    }
    for (auto& worker : _workers) {
        if (stop.stop_requested())
            return;
        // Some start with more than their interval.
        if (isAtWork(worker) || ++worker.count < worker.pollInterval)
            continue;
        worker.count = 0;
        beginCall(context, worker);
    }
}

void ExecutiveLoop::followHostName()
{
    auto const name = ZMVUtil::getHostName();
    if (name == _hostName || std::ranges::any_of(_workers, isAtWork)) // or their calls would be waited for
        return;
    _logger.info("hostname changed from %s to %s", _hostName.c_str(), name.c_str());
    _hostName = name;
    _workers.clear();
    std::lock_guard const lock(_mutex);
    _statuses.clear();
}

void ExecutiveLoop::discover(CmpiContext const& context)
{
    auto instances =
        CmpiMBService(ZMVUtil::getBroker(), _logger)
            .enumInstances(context, makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "ZMV_AutoStart"), nullptr);
    while (instances.hasNext()) {
        auto const autostart = instances.getNext().as<CmpiInstance>();
        attempt(autostart.getPath().str(), [&] { addWorker(autostart); });
    }
}

void ExecutiveLoop::addWorker(CmpiInstance const& autostart)
{
    auto const name = read<std::string>(autostart, "ProviderName");
    auto const nameSpace = read<std::string>(autostart, "WorkerMethodNameSpace");
    auto const interval = read<uint16_t>(autostart, "WorkerPollInterval");
    if (!name || !nameSpace || !interval)
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "it does not tell how to call its provider");
    auto const startedHostName = read<std::string>(autostart, "ProviderStartedHostname");
    if (!startedHostName)
        _logger.info("no hostname property, ignore it");
    else if (*startedHostName != _hostName)
        _logger.info("Provider reports different hostname = %s, exec hostname = %s", startedHostName->c_str(),
                     _hostName.c_str());

    auto* const status = new ZMV_ExecutiveStatus({_logger, rootNameSpace}, *name);
    {
        std::lock_guard const lock(_mutex);
        _statuses.createInstance(status);
    }
    _workers.push_back({*name, autostart.getClassName().str(), *nameSpace, *interval,
                        read<uint16_t>(autostart, "WorkerPollIntervalStagger").value_or(0), status});
}

// Waits for the call as long as a tick lasts, or to its end when no thread can be had.
void ExecutiveLoop::beginCall(CmpiContext const& context, ExecutiveWorker& worker)
{
    try {
        auto work = makeAttachedThread(context, [this, &worker](auto const& own, auto const&) { call(own, worker); });
        worker.call = std::async(std::launch::async, std::move(work), std::stop_token());
        worker.call.wait_for(tickLength);
    } catch (std::system_error const&) {
        call(context, worker);
    }
}

void ExecutiveLoop::call(CmpiContext const& context, ExecutiveWorker const& worker)
{
    auto const start = host::getMonotonicMilliseconds();
    auto const result = attempt("PerformWork of " + worker.providerName, [&] {
        auto const broker = ZMVUtil::broker();
        auto path = makeCmpiObjectPath(broker, worker.methodNameSpace, worker.className, ZMVUtil::getHostName());
        path.addKey("ProviderName", worker.providerName);
        auto out = makeCmpiArgs(broker);
        auto const answer = CmpiMBService(broker.toCMPI(), _logger)
                                .invokeMethod(context, path, performWork, makeCmpiArgs(broker), out)
                                .str();
        if (answer != "0")
            throw CmpiStatus(CMPI_RC_ERR_FAILED, "returned " + answer);
    });
    auto const duration = host::getMonotonicMilliseconds() - start;
    if (duration > tickLength)
        _logger.warn("PerformWork of %s took %lld ms", worker.providerName.c_str(),
                     static_cast<long long>(duration.count()));
    std::lock_guard const lock(_mutex);
    worker.status->record(result, duration);
}

CallResult ExecutiveLoop::attempt(std::string const& what, std::function<void()> const& step)
{
    auto const tell = [&](std::string const& reason) {
        std::lock_guard const lock(_mutex);
        if (std::exchange(_failures[what], reason) != reason)
            _logger.error("%s: %s", what.c_str(), reason.c_str());
    };
    try {
        step();
        std::lock_guard const lock(_mutex);
        _failures.erase(what);
        return CallResult::succeeded;
    } catch (CmpiStatus const& status) {
        tell(status.str());
        // What a provider throws arrives as this status.
        return status.getRC() == CMPI_RC_ERROR_SYSTEM ? CallResult::threw : CallResult::failed;
    } catch (std::exception const& exception) {
        tell(exception.what());
        return CallResult::threw;
    }
}

} // namespace ZMV
