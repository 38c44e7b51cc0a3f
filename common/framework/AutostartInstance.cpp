#include "AutostartInstance.h"

namespace ZMV {

AutostartInstance::AutostartInstance(Logger const& logger, std::string const& nameSpace, Worker const& worker)
    : Element(logger, nameSpace, worker.autostartClass), _worker(worker), _startedHostname(ZMVUtil::getHostName())
{
}

void AutostartInstance::addKeys(CmpiCpp::CmpiObjectPath& path)
{
    path.addKey("ProviderName", _worker.providerName);
}

void AutostartInstance::addProperties(CmpiCpp::CmpiInstance& instance)
{
    instance.addProperty("WorkerMethodNameSpace", nameSpace());
    instance.addProperty("WorkerPollInterval", _worker.pollInterval);
    instance.addProperty("WorkerPollIntervalStagger", _worker.stagger);
    instance.addProperty("ProviderStartedHostname", _startedHostname);
}

} // namespace ZMV
