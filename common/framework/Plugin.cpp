#include "Plugin.h"

#include "AutostartDecorator.h"
#include "PerfmonDecorator.h"
#include "ZMVUtil.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

// With the timing layer when that is switched on at this moment.
ProviderFactory timed(ProviderFactory provider)
{
    if (!ZMVUtil::PerfmonEnabled())
        return provider;
    return [provider = std::move(provider)](CmpiBroker const& broker, Logger const& logger) {
        return std::make_unique<PerfmonDecorator>(broker, logger, provider);
    };
}

} // namespace

LoggedProvider* makePlugin(CMPIBroker const* broker, char const* name, char const* ownName, ProviderFactory provider)
{
    if (CmpiName(name) != ownName)
        return nullptr;
    return new LoggedProvider(CmpiBroker(broker), Logger(name), timed(std::move(provider)));
}

LoggedProvider* makePlugin(CMPIBroker const* broker, char const* name, Worker const& worker, ProviderFactory provider)
{
    if (CmpiName(name) != worker.providerName)
        return nullptr;
    auto const autostart = [worker, provider = timed(std::move(provider))](CmpiBroker const& own,
                                                                           Logger const& logger) {
        return std::make_unique<AutostartDecorator>(own, logger, worker, provider);
    };
    return new LoggedProvider(CmpiBroker(broker), Logger(name), autostart);
}

} // namespace ZMV
