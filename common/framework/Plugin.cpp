#include "Plugin.h"

#include "AutostartDecorator.h"
#include "PerfmonDecorator.h"
#include "ZMVUtil.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Returns a factory that adds the layer PerfmonDecorator to the provider. If the measurement of requests is disabled,
// returns the factory unchanged.
ProviderFactory addTimingIfEnabled(ProviderFactory factory)
{
    if (!ZMVUtil::PerfmonEnabled())
        return factory;
    return [factory = std::move(factory)](CmpiBroker const& broker, Logger const& logger) {
        return std::make_unique<PerfmonDecorator>(broker, logger, factory);
    };
}

} // namespace

LoggedProvider* makePlugin(CMPIBroker const* broker, char const* requestedName, char const* ownName,
                           ProviderFactory factory)
{
    if (CmpiName(requestedName) != ownName)
        return nullptr;
    return new LoggedProvider(CmpiBroker(broker), Logger(requestedName), addTimingIfEnabled(std::move(factory)));
}

LoggedProvider* makePlugin(CMPIBroker const* broker, char const* requestedName, Worker const& worker,
                           ProviderFactory factory)
{
    if (CmpiName(requestedName) != worker.providerName)
        return nullptr;
    auto const autostart = [worker, factory = addTimingIfEnabled(std::move(factory))](CmpiBroker const& own,
                                                                                      Logger const& logger) {
        return std::make_unique<AutostartDecorator>(own, logger, worker, factory);
    };
    return new LoggedProvider(CmpiBroker(broker), Logger(requestedName), autostart);
}

} // namespace ZMV
