#include "ExecutiveLoop.h"

#include "AlertSubscription.h"
#include "CmpiMBService.h"
#include "ZMVUtil.h"
#include "hostTime.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

constexpr unsigned int subscriptionInterval = 30;  // in ticks
constexpr unsigned int searchInterval = 300;       // in ticks
constexpr std::chrono::minutes maxPassDuration{5}; // A pass that takes longer is considered to hang.

// The subclasses of ZMV_AutoStart that the providers of the suite publish.
constexpr char const* autostartClasses[] = {
    "ZMV_AutoStartBaseServer",  "ZMV_AutoStartCPU",      "ZMV_AutoStartEthernetPort", "ZMV_AutoStartFCHBA",
    "ZMV_AutoStartFan",         "ZMV_AutoStartMP",       "ZMV_AutoStartMemory",       "ZMV_AutoStartPowerSupply",
    "ZMV_AutoStartQKInstaller", "ZMV_AutoStartRackvane", "ZMV_AutoStartRilex",        "ZMV_AutoStartSASHBA",
    "ZMV_AutoStartZEL"};

template <class Value>
std::optional<Value> readProperty(CmpiInstance const& instance, char const* property)
{
    try {
        return instance.getProperty(property).as<Value>();
    } catch (CmpiStatus const&) {
        return std::nullopt;
    }
}

} // namespace

ExecutiveLoop::ExecutiveLoop(Logger const& logger)
    : _logger(logger), _hostName(ZMVUtil::getHostName()), _statuses(logger)
{
    _logger.appendLogSource(":ExecutiveLoop");
}

void ExecutiveLoop::tick(CmpiContext const& context)
{
    // The first call of a worker raises alerts for parts that are already broken. Without a subscription to alerts,
    // some of these alerts would be lost, because some workers don't report a known failure again. Therefore, before
    // tick 30, no worker is called until the subscription exists, and each tick tries to create it.
    //
    // From tick 30 on, the workers are called even without the subscription. Every 30th tick creates the subscription
    // if it is missing, for example because another program has removed it. These regular requests also keep SFCB from
    // unloading its provider for subscriptions. Without this provider, SFCB would lose the next alert.
    bool const isStarting = ++_tick < subscriptionInterval;
    bool const hasIntervalEnded = _tick % subscriptionInterval == 0;
    removeWorkersIfHostNameChanged();
    if (_isSubscribed || !isStarting)
        callDueWorkers(context);
    bool const mustRepeatSearch = !_areAllWorkersKnown && (isStarting || hasIntervalEnded);
    if (_workers.empty() || _tick % searchInterval == 0 || mustRepeatSearch)
        _areAllWorkersKnown =
            runAndLogFailure("search for workers", [&] { findWorkers(context); }) == CallResult::succeeded;
    // Only subscribe after a successful search. The search fails if a provider can't be loaded. In this case, SFCB
    // might never respond to the request for a new subscription.
    bool const isSubscriptionDue = isStarting ? !_isSubscribed : hasIntervalEnded;
    if (_areAllWorkersKnown && isSubscriptionDue)
        _isSubscribed = runAndLogFailure("subscription to alerts", [&] {
                            AlertSubscription(context, _logger).createIfMissing();
                        }) == CallResult::succeeded;
}

void ExecutiveLoop::callDueWorkers(CmpiContext const& context)
{
    for (auto& worker : _workers) {
        // ticksSinceLastCall may start with a value greater than the interval. The worker is then called immediately.
        if (++worker.ticksSinceLastCall < worker.pollInterval)
            continue;
        worker.ticksSinceLastCall = 0;
        callWorker(context, worker);
    }
}

void ExecutiveLoop::removeWorkersIfHostNameChanged()
{
    auto const name = ZMVUtil::getHostName();
    if (name == _hostName)
        return;
    _logger.info("hostname changed from %s to %s", _hostName.c_str(), name.c_str());
    _hostName = name;
    _workers.clear();
    std::lock_guard const lock(_mutex);
    _statuses.clear();
}

void ExecutiveLoop::findWorkers(CmpiContext const& context)
{
    try {
        removeWorkersExcept(findWorkers(context, "ZMV_AutoStart"));
    } catch (CmpiStatus const&) {
        // In some object managers, this request fails if a single provider can't be loaded. Find the other providers.
        for (auto const* className : autostartClasses) {
            try {
                findWorkers(context, className);
            } catch (CmpiStatus const&) { // This provider can't be loaded, or isn't registered.
            }
        }
        throw;
    }
}

std::set<std::string> ExecutiveLoop::findWorkers(CmpiContext const& context, char const* className)
{
    std::set<std::string> names;
    auto instances =
        CmpiMBService(ZMVUtil::broker(), _logger)
            .enumInstances(context, makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, className), nullptr);
    while (instances.hasNext()) {
        auto const autostart = instances.getNext().as<CmpiInstance>();
        runAndLogFailure(autostart.getPath().str(), [&] { names.insert(addWorkerIfNew(autostart)); });
    }
    return names;
}

void ExecutiveLoop::removeWorkersExcept(std::set<std::string> const& names)
{
    std::erase_if(_workers, [&](ExecutiveWorker const& worker) {
        if (!worker.waitingForPassSince || names.contains(worker.providerName))
            return false;
        _logger.info("the provider %s has been removed", worker.providerName.c_str());
        std::lock_guard const lock(_mutex);
        _statuses.remove({worker.status});
        return true;
    });
}

std::string ExecutiveLoop::addWorkerIfNew(CmpiInstance const& autostart)
{
    auto const name = readProperty<std::string>(autostart, "ProviderName");
    auto const nameSpace = readProperty<std::string>(autostart, "WorkerMethodNameSpace");
    if (!name || !nameSpace)
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "ProviderName or WorkerMethodNameSpace is missing");
    if (std::ranges::find(_workers, *name, &ExecutiveWorker::providerName) != _workers.end())
        return *name;
    auto const startedHostName = readProperty<std::string>(autostart, "ProviderStartedHostname");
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
    // If the MOF files declare another type for the intervals, OpenPegasus refuses them. Then use the default values.
    _workers.push_back({*name, autostart.getClassName().str(), *nameSpace,
                        readProperty<uint16_t>(autostart, "WorkerPollInterval").value_or(30),
                        readProperty<uint16_t>(autostart, "WorkerPollIntervalStagger").value_or(0), status});
    return *name;
}

void ExecutiveLoop::callWorker(CmpiContext const& context, ExecutiveWorker& worker)
{
    auto const start = host::getMonotonicMilliseconds();
    if (!worker.waitingForPassSince)
        worker.waitingForPassSince = start;
    auto const result = runAndLogFailure("PerformWork of " + worker.providerName, [&] {
        auto const broker = ZMVUtil::broker();
        auto path = makeCmpiObjectPath(broker, worker.methodNameSpace, worker.className, ZMVUtil::getHostName());
        path.addKey("ProviderName", worker.providerName);
        auto out = makeCmpiArgs(broker);
        auto const returnValue =
            CmpiMBService(broker, _logger).invokeMethod(context, path, performWork, makeCmpiArgs(broker), out).str();
        worker.waitingForPassSince.reset();
        if (returnValue != "0")
            throw CmpiStatus(CMPI_RC_ERR_FAILED, "returned " + returnValue);
    });
    auto const duration = host::getMonotonicMilliseconds() - start;
    if (duration > host::getHardwareTimeLimit(tickLength))
        _logger.warn("PerformWork of %s took %lld ms", worker.providerName.c_str(),
                     static_cast<long long>(duration.count()));
    {
        std::lock_guard const lock(_mutex);
        worker.status->recordCall(result, duration);
    }
    if (worker.waitingForPassSince && start - *worker.waitingForPassSince > maxPassDuration)
        postUnknownStatus(context, worker);
}

void ExecutiveLoop::postUnknownStatus(CmpiContext const& context, ExecutiveWorker const& worker)
{
    runAndLogFailure("status of " + worker.providerName,
                     [&] { ZMVUtil::postStatus(_logger, context, worker.className, operationalStatus::unknown); });
}

CallResult ExecutiveLoop::runAndLogFailure(std::string const& description, std::function<void()> const& function)
{
    auto const logIfNew = [&](std::string const& reason) {
        // While the object manager ends the executive, all new requests of the executive fail. Don't log these
        // failures, because they aren't the fault of the other providers.
        if (!ZMVUtil::broker().isEnding() && std::exchange(_failures[description], reason) != reason)
            _logger.error("%s: %s", description.c_str(), reason.c_str());
    };
    try {
        function();
        _failures.erase(description);
        return CallResult::succeeded;
    } catch (CmpiStatus const& status) {
        logIfNew(status.str());
        // CmpiCpp reports an exception of the called provider as CMPI_RC_ERROR_SYSTEM, unless it is a CmpiStatus.
        return status.getRC() == CMPI_RC_ERROR_SYSTEM ? CallResult::threw : CallResult::failed;
    } catch (std::exception const& exception) {
        logIfNew(exception.what());
        return CallResult::threw;
    }
}

} // namespace ZMV
