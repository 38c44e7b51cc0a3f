#include "ZMVBaseServerProvider.h"

#include "CmpiMBService.h"
#include "MPMRA.h"
#include "SFWMRA.h"
#include "associations.h"
#include "requestedTestEvent.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Seconds since the epoch; 0 when the text is no time.
time_t toSeconds(std::string const& time)
{
    try {
        return makeCmpiDateTime(ZMVUtil::broker(), time).getTimeT();
    } catch (CmpiStatus const&) {
        return 0;
    }
}

int rebootEvent(shutdownCauseEnum cause)
{
    switch (cause) {
    case shutdownCauseEnum::automaticRecovery: return automaticRecovery;
    case shutdownCauseEnum::thermal: return thermalShutdown;
    case shutdownCauseEnum::fanFailure: return fanFailureShutdown;
    case shutdownCauseEnum::voltageRegulatorFailure: return voltageRegulatorShutdown;
    default: return 0;
    }
}

template <class Value>
Value postedArgument(CmpiArgs const& in, char const* name, Logger const& logger)
{
    try {
        return in.getArg(name).as<Value>();
    } catch (CmpiStatus const& status) {
        logger.error("Error fetching %s arg: %s", name, status.str().c_str());
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, name);
    }
}

} // namespace

ZMVBaseServerProvider::ZMVBaseServerProvider(CmpiBroker const& broker, Logger const& logger)
    : AlertingProvider(broker, logger),
      _computerSystemMRA(computerSystemMRAFactory(logger)),
      _facts(std::make_shared<ComputerSystemMRADataObject>(logger))
{
    _logger.info("ZMV Providers Version:%s\n", suiteVersion);
}

void ZMVBaseServerProvider::_queryObjectManager(CmpiContext const& context)
{
    if (std::lock_guard const lock(_mutex); !_hypervisor.needsRetry())
        return;
    auto const hypervisor = _getHypervisorIdentity(context);
    std::lock_guard const lock(_mutex);
    _hypervisor.update(hypervisor);
}

// The one that runs, not the one in the other boot bank; empty when there is none.
std::optional<ZMVBaseServerProvider::Hypervisor>
ZMVBaseServerProvider::_getHypervisorIdentity(CmpiContext const& context)
{
    auto const path = makeCmpiObjectPath(ZMVUtil::broker(), "root/cimv2", "VMware_HypervisorSoftwareIdentity");
    try {
        auto identities = CmpiMBService(ZMVUtil::getBroker(), _logger).enumInstances(context, path, nullptr);
        while (identities.hasNext()) {
            auto const identity = identities.getNext().as<CmpiInstance>();
            auto const caption = identity.getProperty("ElementName").str();
            if (caption.find("Alt Boot Bank") != std::string::npos)
                continue;
            auto const lastStartTime = identity.getProperty("LastStartTime").str();
            _logger.info("VMware Caption: %s, Last Boot Up Time: %s", caption.c_str(), lastStartTime.c_str());
            return Hypervisor{caption, toSeconds(lastStartTime)};
        }
    } catch (CmpiStatus const& status) {
        // A host that is no hypervisor does not have the class.
        constexpr int answers[] = {CMPI_RC_ERR_INVALID_NAMESPACE, CMPI_RC_ERR_INVALID_CLASS, CMPI_RC_ERR_NOT_FOUND,
                                   CMPI_RC_ERR_NOT_SUPPORTED};
        if (std::ranges::find(answers, status.getRC()) == std::end(answers))
            return std::nullopt;
    }
    return Hypervisor{};
}

bool ZMVBaseServerProvider::_cmpiManagedInstanceFactory()
{
    // What has been answered is not asked again with what is still open.
    _hasFacts = _hasFacts || gatherFacts();
    if (!_system)
        publishServer();
    _hasFirmware = _hasFirmware || publishFirmware();
    return _hasFacts && _hasFirmware;
}

// Tried until the management processor has taken the name that the host has now. Only its driver can tell it.
void ZMVBaseServerProvider::_setHostNameInMP()
{
    auto const name = ZMVUtil::getHostName();
    bool const isKnown = _hostNameInMP.lastKnown() == name && !_hostNameInMP.needsRetry();
    if (isKnown || !jqmirel_device_exists())
        return;
    auto const taken = _hostNameSetter.getResult(std::chrono::seconds(10), [this, name](auto const&) {
        std::unique_ptr<MPMRA> const driver(mpMRAFactorySMIF(_logger));
        return driver->setOSHostNameInMP(name) == 0 ? std::optional(name) : std::nullopt;
    });
    if (_hostNameInMP.update(taken))
        _logger.error("failed to set Host Name in MP!");
}

bool ZMVBaseServerProvider::gatherFacts()
{
    auto const hypervisor = _hypervisor.lastKnown().value_or(Hypervisor());
    _facts->setHostOSCaption(hypervisor.caption);
    // By the time of the last start the adapter knows whether the event log has anything new about it. A host that
    // never tells it may have started just now.
    _facts->setLastBootUpTime(_hypervisor.hasFailedTwice() ? std::time(nullptr) : hypervisor.lastStartTime);
    _computerSystemMRA->getFirstData(false, *_facts);
    _facts->setLastBootUpTime(hypervisor.lastStartTime);
    takeBootEvents();
    return _facts->isComplete() && !_hypervisor.needsRetry();
}

// Out of the facts, which may be gathered again: each event is told once.
void ZMVBaseServerProvider::takeBootEvents()
{
    auto cause = shutdownCauseEnum::none;
    _facts->getShutdownCause(cause);
    if (cause != shutdownCauseEnum::none)
        _shutdownCause = cause;
    _facts->setShutdownCause(shutdownCauseEnum::none);

    bool hasErrors = false;
    _facts->getPostErrOccurred(hasErrors);
    if (!hasErrors)
        return;
    PostErrors found;
    _facts->getPostErrorCodes(found.codes);
    _facts->getPostErrorMessages(found.messages);
    std::ranges::move(found.codes, std::back_inserter(_postErrors.codes));
    std::ranges::move(found.messages, std::back_inserter(_postErrors.messages));
    _facts->setPostErrOccurred(false);
}

void ZMVBaseServerProvider::publishServer()
{
    _system = &publish<ZMV_ComputerSystem>(_facts);
    auto& operatingSystem = publish<ZMV_OperatingSystem>(_facts);
    publish<ZMV_RunningOS>(operatingSystem, *_system);
    publish<ZMV_InstalledOS>(operatingSystem, *_system);
    auto& chassis = publish<ZMV_ComputerSystemChassis>(_facts);
    publish<ZMV_ComputerSystemPackage>(chassis, *_system, _facts);
    auto& suite = publish<ZMV_ZMVSoftwareIdentity>(cimOSTypeOf(*_facts));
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
    while (_images < images.size()) {
        auto const& image = images[_images++];
        auto& firmware = publish<ZMV_SystemFirmware>(image, _images);
        publish<ZMV_SystemElementFirmwareIdentity>(firmware, *_system, image);
        publish<ZMV_SystemInstalledFirmwareIdentity>(*_system, firmware);
    }
    return images.complete;
}

void ZMVBaseServerProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                          char const** properties, CmpiInstanceResult& result)
{
    auto withStatus = addStatusTo(result);
    Provider::enumInstances(context, path, properties, withStatus);
}

void ZMVBaseServerProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                        CmpiInstanceResult& result)
{
    auto withStatus = addStatusTo(result);
    Provider::getInstance(context, path, properties, withStatus);
}

void ZMVBaseServerProvider::associators(CmpiContext const& context, CmpiObjectPath const& path,
                                        CmpiName const& assocClass, CmpiName const& resultClass, CmpiName const& role,
                                        CmpiName const& resultRole, char const** properties, CmpiInstanceResult& result)
{
    auto withStatus = addStatusTo(result);
    Provider::associators(context, path, assocClass, resultClass, role, resultRole, properties, withStatus);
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
    auto const className = postedArgument<std::string>(in, "ClassName", _logger);
    auto const status = postedArgument<uint16_t>(in, "Status", _logger);
    _logger.info("Received status update from %s -> %d", className.c_str(), status);

    std::lock_guard const lock(_statusMutex);
    _classStatus[className] = status;
    std::string all;
    for (auto const& [name, last] : _classStatus)
        all += "(" + name + ", " + std::to_string(last) + ") ";
    _logger.info("Group status now %s", all.c_str());
    return 0;
}

AddOpStatusInstanceResult ZMVBaseServerProvider::addStatusTo(CmpiInstanceResult& result)
{
    std::lock_guard const lock(_statusMutex);
    return {result, _classStatus, _areAllFound};
}

// The next pass sends the event; until then there is room for no other.
uint32_t ZMVBaseServerProvider::sendTestIndication(CmpiArgs const& in)
{
    uint32_t none = 0;
    return _pendingTestEventId.compare_exchange_strong(none, requestedTestEvent(in, _logger)) ? 0 : 3;
}

uint32_t ZMVBaseServerProvider::_backgroundWorker(Pass& pass)
{
    pass.lock.unlock(); // the management processor and the BMC may take their time, and the rest is the passes' own
    _setHostNameInMP();
    auto const answers = _bmcReader.getResult(std::chrono::seconds(10), [this](auto const&) {
        return _computerSystemMRA->isBmcSilent() ? std::nullopt : std::optional(true);
    });
    if (_bmc.update(answers.has_value()))
        _logger.warn("the BMC can't be opened, or doesn't tell its event log");
    _areAllFound = _bmc.isKnown(); // only the BMC tells which fans and power supplies there are
    if (!pass.indicationsEnabled)
        return 0;

    auto const tell = [&](int event) { pass.raise(baseServerAlert(event, _postErrors)); };
    if (!std::exchange(_startupIndicationSent, true))
        tell(providersStarted);
    if (_heartbeatEnabled)
        tell(100);
    if (int const event = rebootEvent(std::exchange(_shutdownCause, shutdownCauseEnum::none)))
        tell(event);
    if (!_postErrors.codes.empty())
        tell(postErrors);
    _postErrors = {};
    pass.afterAlerts = [this] { _computerSystemMRA->noteBootEvents(); };
    if (ZMVUtil::TestIndicationsEnabled())
        tell(flagFileTest);
    if (auto const event = _pendingTestEventId.exchange(0))
        tell(static_cast<int>(event));
    return 0;
}

void ZMVBaseServerProvider::cleanup(CmpiContext const& context, bool terminating)
{
    if (terminating && areIndicationsEnabled())
        sendAlerts(_logger, context, {baseServerAlert(providersStopped)});
}

} // namespace ZMV
