#include "Plugin.h"

#include "AutostartDecorator.h"
#include "PerfmonDecorator.h"
#include "ZMVUtil.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Returns a factory that wraps the provider in a PerfmonDecorator, which logs the duration of each request. If this
// measurement is disabled, returns `factory` itself.
ProviderFactory addTimingIfEnabled(ProviderFactory factory)
{
    if (!ZMVUtil::PerfmonEnabled())
        return factory;
    return [factory = std::move(factory)](Logger const& logger) {
        return std::make_unique<PerfmonDecorator>(logger, factory);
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
    auto const autostart = [worker, factory = addTimingIfEnabled(std::move(factory))](Logger const& logger) {
        return std::make_unique<AutostartDecorator>(logger, worker, factory);
    };
    return new LoggedProvider(CmpiBroker(broker), Logger(requestedName), autostart);
}

} // namespace ZMV
