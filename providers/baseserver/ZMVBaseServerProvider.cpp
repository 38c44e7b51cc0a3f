#include "ZMVBaseServerProvider.h"

#include "CmpiMBService.h"
#include "MPMRA.h"
#include "SFWMRA.h"
#include "associations.h"
#include "readTestEventId.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Converts a time in the format of CIM to seconds since 1970. Returns 0 if the text is not a valid time.
time_t parseDateTime(std::string const& time)
{
    try {
        return makeCmpiDateTime(ZMVUtil::broker(), time).getTimeT();
    } catch (CmpiStatus const&) {
        return 0;
    }
}

// Returns the BaseServerEvent that reports this cause of a shutdown, or 0 if there is no such event.
int getShutdownEvent(shutdownCauseEnum cause)
{
    switch (cause) {
    case shutdownCauseEnum::automaticRecovery: return automaticRecovery;
    case shutdownCauseEnum::thermal: return thermalShutdown;
    case shutdownCauseEnum::fanFailure: return fanFailureShutdown;
    case shutdownCauseEnum::voltageRegulatorFailure: return voltageRegulatorShutdown;
    default: return 0;
    }
}

// Returns an argument of the method "PostStatus". If the argument is missing or has another type, throws a CmpiStatus
// whose message is only the name of the argument. Clients may rely on this message. Therefore, this function doesn't
// use readArgument(), which throws longer messages.
template <class Value>
Value readPostStatusArgument(CmpiArgs const& in, char const* name, Logger const& logger)
{
    try {
        return in.getArg(name).as<Value>();
    } catch (CmpiStatus const& status) {
        logger.error("Error fetching %s arg: %s", name, status.str().c_str());
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, name);
    }
}

} // namespace

ZMVBaseServerProvider::ZMVBaseServerProvider(Logger const& logger)
    : AlertingProvider(logger),
      _computerSystemMRA(computerSystemMRAFactory(logger)),
      _serverData(std::make_shared<ComputerSystemMRADataObject>(logger))
{
    _logger.info("ZMV Providers Version:%s\n", suiteVersion);
}

void ZMVBaseServerProvider::queryObjectManager(CmpiContext const& context)
{
    if (std::lock_guard const lock(_mutex); !_hypervisor.needsRetry())
        return;
    auto const hypervisor = _getHypervisorIdentity(context);
    std::lock_guard const lock(_mutex);
    _hypervisor.update(hypervisor);
}

std::optional<ZMVBaseServerProvider::Hypervisor>
ZMVBaseServerProvider::_getHypervisorIdentity(CmpiContext const& context)
{
    try {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), "root/cimv2", "VMware_HypervisorSoftwareIdentity");
        auto identities = CmpiMBService(ZMVUtil::broker(), _logger).enumInstances(context, path, nullptr);
        while (identities.hasNext()) {
            auto const identity = identities.getNext().as<CmpiInstance>();
            auto const caption = identity.getProperty("ElementName").str();
            // The hypervisor in the alternate boot bank isn't running.
            if (caption.find("Alt Boot Bank") != std::string::npos)
                continue;
            auto const lastStartTime = identity.getProperty("LastStartTime").str();
            _logger.info("VMware Caption: %s, Last Boot Up Time: %s", caption.c_str(), lastStartTime.c_str());
            return Hypervisor{caption, parseDateTime(lastStartTime)};
        }
    } catch (CmpiStatus const& status) {
        // These error codes mean that the class doesn't exist. In this case, the host isn't a hypervisor.
        constexpr int missingClassCodes[] = {CMPI_RC_ERR_INVALID_NAMESPACE, CMPI_RC_ERR_INVALID_CLASS,
                                             CMPI_RC_ERR_NOT_FOUND, CMPI_RC_ERR_NOT_SUPPORTED};
        if (std::ranges::find(missingClassCodes, status.getRC()) == std::end(missingClassCodes))
            return std::nullopt;
    }
    return Hypervisor{};
}

bool ZMVBaseServerProvider::_cmpiManagedInstanceFactory()
{
    // Until this function returns true, each pass calls it again. Only read what could not be read before.
    _hasServerData = _hasServerData || readServerData();
    if (!_system)
        publishServer();
    _hasFirmware = _hasFirmware || publishFirmware();
    return _hasServerData && _hasFirmware;
}

void ZMVBaseServerProvider::_setHostNameInMP()
{
    auto const name = ZMVUtil::getHostName();
    bool const isAlreadySet = _hostNameInMP.lastKnown() == name && !_hostNameInMP.needsRetry();
    if (isAlreadySet || !jqmirel_device_exists())
        return;
    auto const storedName = _hostNameSetter.getResult(std::chrono::seconds(10), [this, name](auto const&) {
        std::unique_ptr<MPMRA> const driver(mpMRAFactorySMIF(_logger));
        return driver->setOSHostNameInMP(name) == 0 ? std::optional(name) : std::nullopt;
    });
    if (_hostNameInMP.update(storedName))
        _logger.error("failed to set Host Name in MP!");
}

bool ZMVBaseServerProvider::readServerData()
{
    auto const hypervisor = _hypervisor.lastKnown().value_or(Hypervisor());
    _serverData->setHostOSCaption(hypervisor.caption);
    // The adapter needs the time of the last start, to find the events of this start in the event log. If two attempts
    // to get this time from the object manager have failed, assume that the server has just been started.
    _serverData->setLastBootUpTime(_hypervisor.hasFailedTwice() ? std::time(nullptr) : hypervisor.lastStartTime);
    _computerSystemMRA->getFirstData(false, *_serverData);
    _serverData->setLastBootUpTime(hypervisor.lastStartTime);
    takeBootEventsFromServerData();
    return _serverData->isComplete() && !_hypervisor.needsRetry();
}

void ZMVBaseServerProvider::takeBootEventsFromServerData()
{
    auto cause = shutdownCauseEnum::none;
    _serverData->getShutdownCause(cause);
    if (cause != shutdownCauseEnum::none)
        _shutdownCause = cause;
    _serverData->setShutdownCause(shutdownCauseEnum::none);

    bool hasErrors = false;
    _serverData->getPostErrOccurred(hasErrors);
    if (!hasErrors)
        return;
    PostErrors newErrors;
    _serverData->getPostErrorCodes(newErrors.codes);
    _serverData->getPostErrorMessages(newErrors.messages);
    std::ranges::move(newErrors.codes, std::back_inserter(_postErrors.codes));
    std::ranges::move(newErrors.messages, std::back_inserter(_postErrors.messages));
    _serverData->setPostErrOccurred(false);
}

void ZMVBaseServerProvider::publishServer()
{
    _system = &publish<ZMV_ComputerSystem>(_serverData);
    auto& operatingSystem = publish<ZMV_OperatingSystem>(_serverData);
    publish<ZMV_RunningOS>(operatingSystem, *_system);
    publish<ZMV_InstalledOS>(operatingSystem, *_system);
    auto& chassis = publish<ZMV_ComputerSystemChassis>(_serverData);
    publish<ZMV_ComputerSystemPackage>(chassis, *_system, _serverData);
    auto& suite = publish<ZMV_ZMVSoftwareIdentity>(getCimOSType(*_serverData));
    publish<ZMV_ZMVInstalledSoftwareIdentity>(suite, *_system);
}

bool ZMVBaseServerProvider::publishFirmware()
{
    std::unique_ptr<SFWMRA> const adapter(sfwMRAFactory(_logger));
    if (_firmwareInventory.update(adapter != nullptr))
        _logger.error("failed to create System Firmware MRA from factory!");
    if (!adapter)
        return false;
    auto const images = readAllRecords(*adapter, _logger);
    while (_publishedFirmwareCount < images.size()) {
        auto const& image = images[_publishedFirmwareCount++];
        auto& firmware = publish<ZMV_SystemFirmware>(image, _publishedFirmwareCount);
        publish<ZMV_SystemElementFirmwareIdentity>(*_system, firmware);
        publish<ZMV_SystemInstalledFirmwareIdentity>(*_system, firmware);
    }
    return images.complete;
}

void ZMVBaseServerProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                          char const** properties, CmpiInstanceResult& result)
{
    auto resultWithStatuses = makeResultWithStatuses(result);
    Provider::enumInstances(context, path, properties, resultWithStatuses);
}

void ZMVBaseServerProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                        CmpiInstanceResult& result)
{
    auto resultWithStatuses = makeResultWithStatuses(result);
    Provider::getInstance(context, path, properties, resultWithStatuses);
}

void ZMVBaseServerProvider::associators(CmpiContext const& context, CmpiObjectPath const& path,
                                        CmpiName const& assocClass, CmpiName const& resultClass, CmpiName const& role,
                                        CmpiName const& resultRole, char const** properties, CmpiInstanceResult& result)
{
    auto resultWithStatuses = makeResultWithStatuses(result);
    Provider::associators(context, path, assocClass, resultClass, role, resultRole, properties, resultWithStatuses);
}

void ZMVBaseServerProvider::invokeProviderMethod(CmpiContext const&, CmpiObjectPath const&, CmpiName const& method,
                                                 CmpiArgs const& in, CmpiMethodResult& result)
{
    if (method == "PostStatus")
        result.deliver(postStatus(in));
    else if (method == "SendTestIndication")
        result.deliver(sendTestIndication(in));
    else
        throwMethodNotFound();
}

uint32_t ZMVBaseServerProvider::postStatus(CmpiArgs const& in)
{
    auto const className = readPostStatusArgument<std::string>(in, "ClassName", _logger);
    auto const status = readPostStatusArgument<uint16_t>(in, "Status", _logger);
    _logger.info("Received status update from %s -> %d", className.c_str(), status);

    // Clients can call this method, too. Without these limits, they could fill the memory with invented names. If there
    // are too many names, remove the one that was posted the longest time ago. Don't reject the new one: it may belong
    // to a provider that posts its first status.
    constexpr size_t maxNameLength = 256, maxStatusCount = 100;
    if (className.size() > maxNameLength)
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, "ClassName");
    std::lock_guard const lock(_statusMutex);
    _postedStatuses[className] = {status, host::getMonotonicMilliseconds()};
    removeExpiredStatuses();
    if (_postedStatuses.size() > maxStatusCount)
        _postedStatuses.erase(
            std::ranges::min_element(_postedStatuses, {}, [](auto const& posted) { return posted.second.postTime; }));
    std::string allStatuses;
    for (auto const& [name, lastStatus] : _postedStatuses)
        allStatuses += "(" + name + ", " + std::to_string(lastStatus.value) + ") ";
    _logger.info("Group status now %s", allStatuses.c_str());
    return 0;
}

void ZMVBaseServerProvider::removeExpiredStatuses()
{
    // The executive posts the status of an area with the class of its autostart instance while the area hangs. It
    // normally repeats the status every 30 seconds. But it can take more than a minute if many providers are slow,
    // because it waits for each of them.
    std::erase_if(_postedStatuses, [](auto const& posted) {
        auto const& [className, status] = posted;
        return className.find("_AutoStart") != className.npos &&
               host::getMonotonicMilliseconds() - status.postTime >= std::chrono::minutes(2);
    });
}

AddOpStatusInstanceResult ZMVBaseServerProvider::makeResultWithStatuses(CmpiInstanceResult& result)
{
    std::lock_guard const lock(_statusMutex);
    removeExpiredStatuses();
    // If the executive no longer calls this provider, it doesn't call the other providers either.
    bool const havePassesStopped = host::getMonotonicSeconds() - _lastPassTime.load() > std::chrono::minutes(5);
    return {result, _postedStatuses, _areAllSubsystemsFound && !havePassesStopped};
}

uint32_t ZMVBaseServerProvider::sendTestIndication(CmpiArgs const& in)
{
    uint32_t noEvent = 0;
    return _pendingTestEventId.compare_exchange_strong(noEvent, readTestEventId(in, _logger)) ? 0 : 3;
}

uint32_t ZMVBaseServerProvider::_backgroundWorker(Pass& pass)
{
    _lastPassTime = host::getMonotonicSeconds();
    // Release the lock, so that requests don't have to wait for the management processor and the BMC. This is safe:
    // once the server has been published, requests change none of the members that this function uses, except for
    // atomic members.
    pass.lock.unlock();
    _setHostNameInMP();
    auto const hasBmcResponded = _bmcChecker.getResult(std::chrono::seconds(10), [this](auto const&) {
        return _computerSystemMRA->isBmcUnresponsive() ? std::nullopt : std::optional(true);
    });
    if (_bmcCheck.update(hasBmcResponded.has_value()))
        _logger.warn("the BMC or its event log can't be read");
    _areAllSubsystemsFound = _bmcCheck.isKnown();
    if (!pass.indicationsEnabled)
        return 0;

    auto const raiseAlert = [&](int event) { pass.raise(makeBaseServerAlert(event, _postErrors)); };
    if (!std::exchange(_startupIndicationSent, true))
        raiseAlert(providersStarted);
    if (_heartbeatEnabled)
        raiseAlert(heartbeat);
    if (int const event = getShutdownEvent(std::exchange(_shutdownCause, shutdownCauseEnum::none)))
        raiseAlert(event);
    if (!_postErrors.codes.empty())
        raiseAlert(postErrors);
    _postErrors = {};
    pass.afterAlerts = [this] { _computerSystemMRA->markBootEventsAsReported(); };
    if (ZMVUtil::TestIndicationsEnabled())
        raiseAlert(flagFileTest);
    if (auto const event = _pendingTestEventId.exchange(0))
        raiseAlert(static_cast<int>(event));
    return 0;
}

void ZMVBaseServerProvider::cleanup(CmpiContext const& context, bool terminating)
{
    Provider::cleanup(context, terminating);
    if (terminating && areIndicationsEnabled())
        sendAlerts(_logger, context, {makeBaseServerAlert(providersStopped)});
}

} // namespace ZMV
