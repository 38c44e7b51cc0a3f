#include "Provider.h"

#include "CmpiMBService.h"
#include "ZMVUtil.h"
#include "attachedThread.h"
#include "hostTime.h"

#include <exception>
#include <string>
#include <system_error>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// How long a call of "PerformWork" waits for the end of the pass.
constexpr std::chrono::seconds maxPassWait(5);
// The executive normally starts a pass every 30 seconds. But it can take more than a minute if many providers are slow,
// because the executive waits up to five seconds for each of them. If there was no pass for two minutes, the executive
// isn't running.
constexpr std::chrono::minutes maxTimeWithoutPass(2);
constexpr std::chrono::seconds startInterval(20); // between two attempts to start the executive
// The executive finds a new provider within five minutes. After this number of attempts, something must be wrong.
constexpr int maxStartAttempts = 18;

} // namespace

void Provider::startRegularPasses(CmpiContext const& context)
{
    if (_isWatching.exchange(true))
        return;
    try {
        _watcher = startRepeatingThread(context, startInterval,
                                        [this](auto const& threadContext) { startExecutiveIfMissing(threadContext); });
    } catch (std::system_error const&) { // No thread can be created. The next request tries again.
        _isWatching = false;
    }
    startExecutiveIfMissing(context);
}

void Provider::startExecutiveIfMissing(CmpiContext const& context)
{
    if (host::getMonotonicMilliseconds() < _passDeadline.load())
        return;
    std::string reason = "the provider ZMVExecutive doesn't call this provider";
    try {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "ZMV_AutoStartExecutive");
        CmpiMBService(ZMVUtil::broker(), _logger).enumInstances(context, path, nullptr);
    } catch (CmpiStatus const& status) { // Some object managers reject requests while they are starting.
        reason = status.str();
    }
    if (++_startAttempts == maxStartAttempts)
        _logger.error("the regular checks of the hardware don't start: %s", reason.c_str());
}

std::unique_lock<HardwareMutex> Provider::lockForRequest(CmpiContext const& context)
{
    startRegularPasses(context);
    prepareRequest();
    auto lock = _mutex.lockWithTimeout();
    if (_published != Published::nothing)
        return lock;
    lock.unlock();
    queryObjectManager(context);
    lock = _mutex.lockWithTimeout();
    // Another thread may have published the instances while the lock was free.
    if (_published == Published::nothing)
        publishHardware();
    return lock;
}

void Provider::publishHardware()
{
    bool const isComplete = _cmpiManagedInstanceFactory();
    if (!isComplete && _published == Published::nothing)
        _logger.error("not all of the hardware could be read; each pass tries again");
    if (isComplete && _published == Published::some)
        _logger.info("now all of the hardware could be read");
    _published = isComplete ? Published::all : Published::some;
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
        result.deliver(CmpiMBService(ZMVUtil::broker(), _logger).getInstance(context, path, nullptr));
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
    _passDeadline = host::getMonotonicMilliseconds() + maxTimeWithoutPass;
    _startAttempts = 0;
    startRegularPasses(context);
    std::lock_guard const lock(_passMutex);
    auto passResult = takePassResult(std::chrono::seconds(0)); // of the last pass, if it was slow and has ended
    if (!_pass.valid()) {
        _pass = startAttachedThread(context, [this](auto const& passContext) { _passResult = runPass(passContext); });
        if (auto const newResult = takePassResult(host::getHardwareTimeLimit(maxPassWait)))
            passResult = newResult;
    }
    if (!passResult)
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the pass of this provider is still running");
    result.deliver(*passResult);
}

std::optional<uint32_t> Provider::takePassResult(std::chrono::seconds maxWait)
{
    if (!_pass.valid() || _pass.wait_for(maxWait) == std::future_status::timeout)
        return std::nullopt;
    _pass.get();
    return _passResult;
}

void Provider::cleanup(CmpiContext const&, bool)
{
    _watcher = {};
    _pass = {};
}

// Runs a pass. Afterwards, sends the alerts of the pass, and sends the status of the collection to the base server
// provider. If _backgroundWorker() throws an exception, still sends what it has stored in the pass, and then throws the
// exception again.
uint32_t Provider::runPass(CmpiContext const& context)
{
    queryObjectManager(context);
    Pass pass = {areIndicationsEnabled(), std::unique_lock(_mutex)};
    if (_published != Published::all)
        publishHardware();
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
    // If the object manager hasn't accepted this property, this call throws CmpiStatus. The pass then fails, and the
    // executive reports an unknown status. Otherwise, the server would stay "OK" when hardware fails.
    if (pass.collection)
        pass.collection->getProperty("GroupOperationalStatus");
    return result;
}

void Provider::invokeProviderMethod(CmpiContext const&, CmpiObjectPath const&, CmpiName const& method, CmpiArgs const&,
                                    CmpiMethodResult& result)
{
    result.deliver(getUnknownMethodResult(method));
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
    startRegularPasses(context);
}

AlertingProvider::AlertingProvider(Logger const& logger)
    : Provider(logger), _heartbeatEnabled(ZMVUtil::HeartBeatIndicationsEnabled())
{
}

} // namespace ZMV
