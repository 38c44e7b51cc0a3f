/*
 * Publishes a worker's description as a CIM instance: the provider's name is the key, the polling
 * times and the host name taken at construction are properties.
 */
#include "AutostartInstance.h"

namespace ZMV {

void AutostartInstance::addKeys(CmpiCpp::CmpiObjectPath& path) const
{
    path.addKey("ProviderName", _worker.providerName);
}

void AutostartInstance::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("WorkerMethodNameSpace", nameSpace());
    instance.addProperty("WorkerPollInterval", _worker.pollInterval);
    instance.addProperty("WorkerPollIntervalStagger", _worker.firstCallAdvance);
    instance.addProperty("ProviderStartedHostname", _startedHostname);
}

} // namespace ZMV
