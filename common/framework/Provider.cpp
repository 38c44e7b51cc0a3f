#include "Provider.h"

#include "CmpiMBService.h"
#include "ZMVUtil.h"
#include "attachedThread.h"
#include "hostTime.h"

#include <exception>
#include <system_error>

using namespace CmpiCpp;

namespace ZMV {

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

std::unique_lock<std::mutex> Provider::lockForRequest(CmpiContext const& context, bool isPass)
{
    if (!isPass) {
        startRegularChecks(context);
        _prepareRequest();
    }
    std::unique_lock lock(_mutex);
    auto const mustPublish = [&] {
        return _published == Published::nothing || (isPass && _published == Published::some);
    };
    if (!mustPublish() && !isPass)
        return lock;
    lock.unlock();
    _queryObjectManager(context);
    lock.lock();
    if (!mustPublish())
        return lock;
    bool const isComplete = _cmpiManagedInstanceFactory();
    if (!isComplete && _published == Published::nothing)
        _logger.error("not all of the hardware could be read; each pass tries again");
    if (isComplete && _published == Published::some)
        _logger.info("now all of the hardware could be read");
    _published = isComplete ? Published::all : Published::some;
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

void Provider::PassMutex::lock()
{
    std::unique_lock lock(_mutex);
    if (_owner == std::this_thread::get_id())
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the calling thread is already running a pass of this provider");
    // If the hardware hangs, the current pass never ends. The executive repeats its call every 30 seconds, and each
    // call would leave behind a thread that waits forever. The time is short because the executive may be unable to
    // call other providers meanwhile: some object managers process only one request of a provider at a time.
    if (!_isReleased.wait_for(lock, std::chrono::seconds(3), [this] { return _owner == std::thread::id(); }))
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the previous pass of this provider is still running");
    _owner = std::this_thread::get_id();
}

void Provider::PassMutex::unlock()
{
    std::lock_guard const lock(_mutex);
    _owner = std::thread::id();
    _isReleased.notify_one();
}

void Provider::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                            CmpiArgs const& in, CmpiMethodResult& result)
{
    if (method != performWork) {
        invokeProviderMethod(context, path, method, in, result);
        return;
    }
    _lastCheck = host::getMonotonicMilliseconds();
    std::lock_guard const passLock(_passMutex);
    result.deliver(runPass(context));
}

// Runs a pass. Afterwards, sends the alerts of the pass, and sends the status of the collection to the base server
// provider. If _backgroundWorker() throws an exception, still sends what it has stored in the pass, and then throws the
// exception again.
uint32_t Provider::runPass(CmpiContext const& context)
{
    Pass pass = {areIndicationsEnabled(), lockForRequest(context, true)};
    uint32_t result = 0;
    std::exception_ptr failure;
    try {
        result = _backgroundWorker(pass);
    } catch (...) {
        failure = std::current_exception();
    }
    if (pass.lock)
        pass.lock.unlock();
    sendAlerts(_logger, context, pass.alerts, _addressQuery);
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
