#include "ZMVBaseServerProvider.h"

#include "CmpiMBService.h"
#include "MPMRA.h"
#include "SFWMRA.h"
#include "ZMV_ComputerSystem.h"
#include "ZMV_ComputerSystemChassis.h"
#include "ZMV_OperatingSystem.h"
#include "ZMV_SystemFirmware.h"
#include "ZMV_ZMVSoftwareIdentity.h"
#include "associations.h"
#include "requestedTestEvent.h"

#include <new>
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
    case shutdownCauseEnum::automaticRecovery: return 200;
    case shutdownCauseEnum::thermal: return 201;
    case shutdownCauseEnum::fanFailure: return 203;
    case shutdownCauseEnum::voltageRegulatorFailure: return 204;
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
    : Provider(broker, logger, Work::besideRequests)
{
    _instances.claim(computerSystemClass); // even if its adapter fails, no other provider has it
    _setHostNameInMP();
    _logger.info("ZMV Providers Version:%s\n", suiteVersion);
}

ZMVBaseServerProvider::~ZMVBaseServerProvider()
{
    _logger.info("dxtor()");
}

void ZMVBaseServerProvider::_setHostNameInMP()
{
    std::unique_ptr<MPMRA> const adapter(mpMRAFactory(_logger));
    if (!adapter)
        _logger.error("failed to create MPMRA from factory!");
    else if (adapter->setOSHostNameInMP(ZMVUtil::getHostName()) != 0)
        _logger.error("failed to set Host Name in MP!");
}

void ZMVBaseServerProvider::_ensureInstances(CmpiContext const& context)
{
    std::unique_lock lock(_mutex);
    if (_instances.size() > 0)
        return;
    lock.unlock();
    auto const hypervisor = _getHypervisorIdentity(context);
    lock.lock();
    if (_instances.size() == 0) // nobody else was faster
        _cmpiManagedInstanceFactory(hypervisor);
}

// The one that runs, not the one in the other boot bank; empty when there is none.
ZMVBaseServerProvider::Hypervisor ZMVBaseServerProvider::_getHypervisorIdentity(CmpiContext const& context)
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
            return {caption, toSeconds(lastStartTime)};
        }
    } catch (...) {
        // A host that is no hypervisor does not have the class.
    }
    return {};
}

void ZMVBaseServerProvider::_cmpiManagedInstanceFactory(Hypervisor const& hypervisor)
{
    _logger.info("_cmpiManagedInstanceFactory");
    orFail("_cmpiManagedInstanceFactory failed to create objects!", [&] { publishServer(hypervisor); });
    orFail("_cmpiManagedInstanceFactory failed to create firmware objects!", [&] { publishFirmware(); });
}

// What was published before memory ran out stays.
void ZMVBaseServerProvider::orFail(char const* text, std::function<void()> const& step)
{
    try {
        step();
    } catch (std::bad_alloc const&) {
        _logger.error("%s", text);
        throw CmpiStatus(CMPI_RC_ERROR_SYSTEM, text);
    }
}

void ZMVBaseServerProvider::publishServer(Hypervisor const& hypervisor)
{
    // By the time of the last start the adapter knows whether the event log has anything new about it.
    ComputerSystemMRADataObject data(_logger);
    data.setLastBootUpTime(hypervisor.lastStartTime);
    data.setHostOSCaption(hypervisor.caption);

    std::unique_ptr<ComputerSystemMRA> adapter(computerSystemMRAFactory(_logger));
    if (!adapter) {
        _logger.error("failed to create _computerSystemMRA from factory!");
        return;
    }
    if (adapter->getFirstData(false, data) != 0) {
        _logger.error("failed to _computerSystemMRA::getFirstData()");
        return;
    }
    data.getShutdownCause(_shutdownCause);
    data.getPostErrOccurred(_postErrorOccurred);
    if (_postErrorOccurred) {
        _logger.info("Getting post error information");
        data.getPostErrorCodes(_postErrors.codes);
        data.getPostErrorMessages(_postErrors.messages);
    }

    auto& system = publish<ZMV_ComputerSystem>(true, data, std::move(adapter));
    auto& operatingSystem = publish<ZMV_OperatingSystem>(true, data);
    publish<ZMV_RunningOS>(true, operatingSystem, system);
    publish<ZMV_InstalledOS>(true, operatingSystem, system);
    auto& chassis = publish<ZMV_ComputerSystemChassis>(true, data);
    publish<ZMV_ComputerSystemPackage>(true, chassis, system, data);
    auto& suite = publish<ZMV_ZMVSoftwareIdentity>(true, operatingSystem.osType());
    publish<ZMV_ZMVInstalledSoftwareIdentity>(true, suite, system);
}

void ZMVBaseServerProvider::publishFirmware()
{
    std::unique_ptr<SFWMRA> const adapter(sfwMRAFactory(_logger));
    if (!adapter) {
        _logger.error("failed to create System Firmware MRA from factory!");
        return;
    }
    SFWMRADataObject image(_logger);
    int number = 1;
    for (int result = adapter->getFirstData(&image); result == 0; result = adapter->getNextData(&image)) {
        auto const firmware = publish<ZMV_SystemFirmware>(true, image, number++).getPath();
        auto const system = ZMVUtil::getComputerSystemPath();
        publish<ZMV_SystemElementFirmwareIdentity>(true, firmware, system, image);
        publish<ZMV_SystemInstalledFirmwareIdentity>(true, system, firmware);
    }
}

void ZMVBaseServerProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                          char const** properties, CmpiInstanceResult& result)
{
    AddOpStatusInstanceResult withStatus(result, classStatus());
    Provider::enumInstances(context, path, properties, withStatus);
}

void ZMVBaseServerProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                        CmpiInstanceResult& result)
{
    AddOpStatusInstanceResult withStatus(result, classStatus());
    Provider::getInstance(context, path, properties, withStatus);
}

void ZMVBaseServerProvider::invokeOther(CmpiContext const&, CmpiObjectPath const&, CmpiName const& method,
                                        CmpiArgs const& in, CmpiMethodResult& result)
{
    if (method == "PostStatus")
        result.deliver(postStatus(in));
    else if (method == "SendTestIndication")
        result.deliver(sendTestIndication(in));
    else
        throw CmpiStatus(CMPI_RC_ERR_METHOD_NOT_FOUND);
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

ClassStatus ZMVBaseServerProvider::classStatus()
{
    std::lock_guard const lock(_statusMutex);
    return _classStatus;
}

// The next pass sends the event; until then there is room for no other.
uint32_t ZMVBaseServerProvider::sendTestIndication(CmpiArgs const& in)
{
    uint32_t none = 0;
    return _pendingTestEventId.compare_exchange_strong(none, requestedTestEvent(in, _logger)) ? 0 : 3;
}

uint32_t ZMVBaseServerProvider::_backgroundWorker(CmpiContext const& context)
{
    _logger.info("::_backgroundWorker");
    if (!_indicationsEnabled)
        return 0;

    ZMV_BaseServerIndication sender(_logger, rootNameSpace);
    auto const send = [&](int event) { sender.sendIndication(event, _postErrors, context); };
    if (!_startupIndicationSent) {
        send(1);
        _startupIndicationSent = true;
    }
    if (_heartbeatEnabled)
        send(100);
    if (int const event = rebootEvent(_shutdownCause)) {
        send(event);
        _shutdownCause = shutdownCauseEnum::none;
    }
    if (std::exchange(_postErrorOccurred, false))
        send(202);
    if (ZMVUtil::TestIndicationsEnabled())
        send(101);
    if (auto const event = _pendingTestEventId.exchange(0))
        send(static_cast<int>(event));
    return 0;
}

void ZMVBaseServerProvider::cleanup(CmpiContext const& context, bool terminating)
{
    if (terminating && _indicationsEnabled)
        ZMV_BaseServerIndication(_logger, rootNameSpace).sendIndication(2, {}, context);
}

} // namespace ZMV
