#include "Provider.h"

#include "CmpiMBService.h"
#include "ZMVUtil.h"
#include "attachedThread.h"
#include "hostTime.h"

#include <exception>
#include <system_error>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// How long "PerformWork" waits for the end of a pass.
constexpr std::chrono::seconds maxPassWait(5);
constexpr std::chrono::seconds maxRequestDuration(15);
constexpr std::chrono::milliseconds lockInterval(10);

} // namespace

Provider::Provider(CmpiBroker const& broker, Logger const& logger)
    : _logger(logger), _instances(logger), _broker(broker.toCMPI())
{
}

void Provider::startRegularChecks(CmpiContext const& context)
{
    // All providers are checked at least every 30 seconds. If there was no check for two minutes, the executive isn't
    // running: it hasn't been started yet, or its process has crashed.
    auto const now = host::getMonotonicMilliseconds();
    auto lastCheck = _lastCheck.load();
    if (now - lastCheck < maxTimeWithoutChecks || !_lastCheck.compare_exchange_strong(lastCheck, now))
        return;
    auto const start = [this](CmpiContext const& requestContext) {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "ZMV_AutoStartExecutive");
        CmpiMBService(ZMVUtil::getBroker(), _logger).enumInstances(requestContext, path, nullptr);
    };
    try {
        start(context);
    } catch (CmpiStatus const& status) {
        // This is no error: some object managers reject requests while they are starting.
        _logger.info("can't start the regular checks of the hardware, trying again: %s", status.str().c_str());
        repeatOnThread(context, start);
    }
}

// Calls a function every five seconds on a new thread, until the function succeeds.
void Provider::repeatOnThread(CmpiContext const& context, std::function<void(CmpiContext const&)> const& function)
{
    auto const callAndReturnWhetherToRepeat = [=](CmpiContext const& threadContext, auto const&) {
        try {
            function(threadContext);
            return false;
        } catch (CmpiStatus const&) { // the object manager isn't ready yet
            return true;
        }
    };
    try {
        _starter = std::jthread(makeRepeatingThread(context, std::chrono::seconds(5), callAndReturnWhetherToRepeat));
    } catch (std::system_error const& error) {
        _logger.error("no thread can be created: %s", error.what());
    }
}

std::unique_lock<std::mutex> Provider::lockForRequest(CmpiContext const& context)
{
    startRegularChecks(context);
    _prepareRequest();
    if (!_hasPublished) {
        std::lock_guard const lock(_publisherMutex);
        auto const publish = makeAttachedThread(
            context, [this](auto const& threadContext, auto const&) { publishAndLock(threadContext); });
        _publisher->getResult(maxRequestDuration, [publish](std::stop_token const& stop) -> std::optional<bool> {
            publish(stop);
            return true;
        });
    }
    std::unique_lock lock(_mutex, std::try_to_lock);
    for (auto wait = maxRequestDuration / lockInterval; !lock && _hasPublished && wait > 0; --wait) {
        std::this_thread::sleep_for(lockInterval);
        lock.try_lock();
    }
    if (!lock || !_hasPublished)
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the hardware doesn't respond");
    return lock;
}

std::unique_lock<std::mutex> Provider::publishAndLock(CmpiContext const& context)
{
    _queryObjectManager(context);
    std::unique_lock lock(_mutex);
    if (_published == Published::all)
        return lock;
    bool const isComplete = _cmpiManagedInstanceFactory();
    if (!isComplete && _published == Published::nothing)
        _logger.error("not all of the hardware could be read; each pass tries again");
    if (isComplete && _published == Published::some)
        _logger.info("now all of the hardware could be read");
    _published = isComplete ? Published::all : Published::some;
    _hasPublished = true;
    return lock;
}

void Provider::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiObjectPathResult& result)
{
    auto const lock = lockForRequest(context);
    _instances.enumInstanceNames(result, context, path);
}

void Provider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                             CmpiInstanceResult& result)
{
    auto const lock = lockForRequest(context);
    _instances.enumInstances(result, context, path, properties);
}

void Provider::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                           CmpiInstanceResult& result)
{
    auto const lock = lockForRequest(context);
    if (!_instances.getInstance(result, context, path, properties))
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
}

void Provider::associators(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                           CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                           char const** properties, CmpiInstanceResult& result)
{
    auto lock = lockForRequest(context);
    auto const ends = _instances.associators(path, assocClass, resultClass, role, resultRole, properties);
    lock.unlock();
    for (auto const& end : ends) {
        if (auto const* const instance = std::get_if<CmpiInstance>(&end))
            result.deliver(*instance);
        else
            readAndDeliverInstance(result, context, std::get<CmpiObjectPath>(end));
    }
}

// Reads an instance of another provider and delivers it. On failure, logs the error and delivers nothing.
void Provider::readAndDeliverInstance(CmpiInstanceResult& result, CmpiContext const& context,
                                      CmpiObjectPath const& path) const
{
    try {
        result.deliver(CmpiMBService(ZMVUtil::getBroker(), _logger).getInstance(context, path, nullptr));
    } catch (CmpiStatus const& status) {
        _logger.error("upcall failed! %s: %s", path.str().c_str(), status.str().c_str());
    }
}

void Provider::associatorNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                               CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                               CmpiObjectPathResult& result)
{
    auto const lock = lockForRequest(context);
    _instances.associatorNames(result, context, path, assocClass, resultClass, role, resultRole);
}

void Provider::references(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                          CmpiName const& role, char const** properties, CmpiInstanceResult& result)
{
    auto const lock = lockForRequest(context);
    _instances.references(result, context, path, resultClass, role, properties);
}

void Provider::referenceNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                              CmpiName const& role, CmpiObjectPathResult& result)
{
    auto const lock = lockForRequest(context);
    _instances.referenceNames(result, context, path, resultClass, role);
}

void Provider::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                            CmpiArgs const& in, CmpiMethodResult& result)
{
    if (method != performWork) {
        invokeProviderMethod(context, path, method, in, result);
        return;
    }
    _lastCheck = host::getMonotonicMilliseconds();
    auto const pass = [this](auto const& passContext, auto const&) { _passResult = runPass(passContext); };
    std::lock_guard const lock(_passMutex);
    auto const passResult = _pass->getResult(
        maxPassWait, [this, run = makeAttachedThread(context, pass)](auto const& stop) -> std::optional<uint32_t> {
            run(stop);
            return _passResult;
        });
    if (!passResult)
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the pass of this provider is still running");
    result.deliver(*passResult);
}

void Provider::cleanup(CmpiContext const&, bool)
{
    _publisher.reset();
    _pass.reset();
}

// Runs a pass. Afterwards, sends the alerts of the pass, and sends the status of the collection to the base server
// provider. If _backgroundWorker() throws an exception, still sends what it has stored in the pass, and then throws the
// exception again.
uint32_t Provider::runPass(CmpiContext const& context)
{
    Pass pass = {areIndicationsEnabled(), publishAndLock(context)};
    uint32_t result = 0;
    std::exception_ptr failure;
    try {
        result = _backgroundWorker(pass);
    } catch (...) {
        failure = std::current_exception();
    }
    if (pass.lock)
        pass.lock.unlock();
    sendAlerts(_logger, context, pass.alerts);
    if (pass.collection)
        ZMVUtil::postStatus(_logger, context, *pass.collection);
    if (pass.afterAlerts)
        pass.afterAlerts();
    if (failure)
        std::rethrow_exception(failure);
    return result;
}

void Provider::invokeProviderMethod(CmpiContext const&, CmpiObjectPath const&, CmpiName const& method, CmpiArgs const&,
                                    CmpiMethodResult& result)
{
    result.deliver(getUnknownMethodResult(method));
}

CMPIBroker const* Provider::getBroker()
{
    return _broker;
}

void Provider::updateElements(Pass& pass)
{
    for (unsigned int i = 0; i < _instances.size(); ++i) {
        if (auto* const element = dynamic_cast<Element*>(_instances.getManagedInstance(i)))
            element->manageDynamic(pass);
    }
}

void AlertingProvider::activateFilter(CmpiContext const& context, _CMPISelectExp const*, std::string const&,
                                      CmpiObjectPath const&, bool)
{
    enableIndications(context);
}

void AlertingProvider::enableIndications(CmpiContext const& context)
{
    _indicationsEnabled = true;
    startRegularChecks(context);
}

AlertingProvider::AlertingProvider(CmpiBroker const& broker, Logger const& logger)
    : Provider(broker, logger), _heartbeatEnabled(ZMVUtil::HeartBeatIndicationsEnabled())
{
}

} // namespace ZMV
