#include "ZMVQKInstallerProvider.h"

#include "CmpiMBService.h"
#include "associations.h"
#include "requestErrors.h"

#include <algorithm>
#include <functional>

using namespace CmpiCpp;

namespace ZMV {

bool ZMVQKInstallerProvider::_cmpiManagedInstanceFactory()
{
    _service = &publish<ZMV_QKInstallationService>();
    publish<ZMV_QKInstallerHostedService>(*_service, ComputerSystem());
    auto& capabilities = publish<ZMV_QKInstallationServiceCapabilities>();
    publish<ZMV_QKInstallerElementCapabilities>(*_service, capabilities);
    return true;
}

uint32_t ZMVQKInstallerProvider::_backgroundWorker(Pass& pass)
{
    if (_heartbeatEnabled)
        pass.raise(
            {.alertClass = {"ZMV_QKInstallerIndication", 0}, .event = 100, .hasNumberInSummary = true, .element = ""});

    updateElements(pass); // updates the state of each job
    auto const expired = std::ranges::stable_partition(_jobs, std::not_fn(&ZMV_QKInstallerConcreteJob::isExpired));
    if (expired.empty())
        return 0;
    _logger.info("Removing %d job instances", static_cast<int>(expired.size()));
    _instances.remove({expired.begin(), expired.end()});
    _jobs.erase(expired.begin(), expired.end());
    return 0;
}

void ZMVQKInstallerProvider::invokeProviderMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                                  CmpiName const& method, CmpiArgs const& in, CmpiMethodResult& result)
{
    char const* const jobMethods[] = {"GetDetailedStatus", "GetDiscoveryData", "RequestStateChange"};
    bool const isJobMethod = std::ranges::find(jobMethods, method) != std::end(jobMethods);
    if (!isJobMethod && method != "InstallFromURI")
        throwMethodNotFound();

    requirePermission(context);
    auto const lock = lockForRequest(context);
    if (!isJobMethod) {
        installFromURI(path, in, result);
        return;
    }
    requireClass(path, "ZMV_QKInstallerConcreteJob", "Installation Job classname not used for " + method.str());
    requireInstance(path, "Not Installation Job instance for " + method.str()).invokeMethod(method, in, result);
}

void ZMVQKInstallerProvider::installFromURI(CmpiObjectPath const& path, CmpiArgs const& in, CmpiMethodResult& result)
{
    constexpr uint32_t started = 4096, busy = 6;
    requireClass(path, "ZMV_QKInstallationService", "Installation Service classname not used for installFromURI()");
    if (std::ranges::any_of(_jobs, &ZMV_QKInstallerConcreteJob::isActive)) {
        _logger.error("Error only one active Job allowed.");
        result.deliver(busy);
        return;
    }
    requireInstance(path, "Not Installation Service instance for installFromURI()");
    auto request = prepareInstallRequest(_logger, in, _nextJobNumber);
    if (!request) {
        result.deliver(busy);
        return;
    }
    auto& job = publish<ZMV_QKInstallerConcreteJob>(_nextJobNumber++, std::move(*request));
    publish<ZMV_QKInstallerJobHostedDependency>(*_service, job);
    publish<ZMV_QKInstallerOwningJobElement>(*_service, job);
    _jobs.push_back(&job);
    result.deliver("Job", job.getPath());
    result.deliver(started);
}

void ZMVQKInstallerProvider::requireClass(CmpiObjectPath const& path, char const* className,
                                          std::string const& errorMessage) const
{
    if (path.getClassName() != className)
        logAndThrow(_logger, CMPI_RC_ERR_NOT_FOUND, errorMessage);
}

CmpiManagedInstance& ZMVQKInstallerProvider::requireInstance(CmpiObjectPath const& path,
                                                             std::string const& errorMessage) const
{
    auto* const instance = _instances.getManagedInstance(ZMVUtil::replaceHostName(path));
    if (!instance)
        logAndThrow(_logger, CMPI_RC_ERR_NOT_FOUND, errorMessage);
    return *instance;
}

// Throws CmpiStatus unless the host's authorization service permits the user of this request to install updates.
void ZMVQKInstallerProvider::requirePermission(CmpiContext const& context) const
{
    constexpr uint16_t granted = 5;
    auto const user = [&] {
        try {
            return context.getEntry("CMPIPrincipal").as<std::string>();
        } catch (CmpiStatus const&) {
            logAndThrow(_logger, CMPI_RC_ERR_FAILED, "Error determining caller user name.");
        }
    }();
    auto const broker = ZMVUtil::broker();
    auto servicePath =
        makeCmpiObjectPath(broker, "root/cimv2", "VMware_UserAuthorizationService", ZMVUtil::getHostName());
    servicePath.addKey("Name", "VMware:UserAuthorizationService");
    auto in = makeCmpiArgs(broker);
    auto out = makeCmpiArgs(broker);
    in.addArg("User", user);
    try {
        CmpiMBService const objectManager(ZMVUtil::broker(), _logger);
        if (objectManager.invokeMethod(context, servicePath, "CheckPermissions", in, out).as<uint16_t>() == granted)
            return;
        _logger.error("permission denied");
    } catch (CmpiStatus const& status) {
        _logger.error("CIM exception validating user permissions: %s", status.str().c_str());
    }
    throw CmpiStatus(CMPI_RC_ERR_ACCESS_DENIED);
}

} // namespace ZMV
