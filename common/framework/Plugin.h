// What makes a provider class a plug-in. In a plug-in's own source:
//
//     inline constexpr ZMV::Worker worker = {"ZMVFan", "ZMV_AutoStartFan", 30, 4};
//
//     CmpiCpp::CmpiProvider* createProvider(CMPIBroker const* broker, CMPIContext const*, char const* name)
//     {
//         return ZMV::makePlugin<ZMV::ZMVFanProvider, worker>(broker, name);
//     }
#pragma once

#include "AutostartDecorator.h"
#include "AutostartInstance.h"
#include "DataStore.h"
#include "LoggedProvider.h"
#include "PerfmonDecorator.h"
#include "ZMVUtil.h"

// Each plug-in's own: the provider of that name, or null when it has none. The caller keeps it.
CmpiCpp::CmpiProvider* createProvider(CMPIBroker const* broker, CMPIContext const* context, char const* name);

namespace ZMV {

template <class ProviderClass>
CmpiCpp::CmpiProvider* makeProvider(CmpiCpp::CmpiBroker const& broker, Logger& logger)
{
    try {
        return new ProviderClass(broker, logger);
    } catch (DataStoreError const& error) {
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM, error.message);
    }
}

template <class ProviderClass>
CmpiCpp::CmpiProvider* makeTimedProvider(CmpiCpp::CmpiBroker const& broker, Logger& logger)
{
    return new PerfmonDecorator(broker, logger, &makeProvider<ProviderClass>);
}

// The provider's factory, with the timing layer when that is switched on at this moment.
template <class ProviderClass>
ProviderFactory providerFactory()
{
    return ZMVUtil::PerfmonEnabled() ? &makeTimedProvider<ProviderClass> : &makeProvider<ProviderClass>;
}

template <class ProviderClass, Worker const& worker>
CmpiCpp::CmpiProvider* makeAutostart(CmpiCpp::CmpiBroker const& broker, Logger& logger)
{
    return new AutostartDecorator(broker, logger, new AutostartInstance(logger, rootNameSpace, worker),
                                  providerFactory<ProviderClass>());
}

// The whole chain of layers around a provider that starts with its plug-in; null for any name but its own.
template <class ProviderClass>
CmpiCpp::CmpiProvider* makePlugin(CMPIBroker const* broker, char const* name, char const* ownName,
                                  ProviderFactory factory = providerFactory<ProviderClass>())
{
    if (!(CmpiCpp::CmpiName(name) == ownName))
        return nullptr;
    static Logger logger(name);
    return new LoggedProvider(CmpiCpp::CmpiBroker(broker), logger, factory);
}

// The same around a provider that starts with the first request it is needed for.
template <class ProviderClass, Worker const& worker>
CmpiCpp::CmpiProvider* makePlugin(CMPIBroker const* broker, char const* name)
{
    return makePlugin<ProviderClass>(broker, name, worker.providerName, &makeAutostart<ProviderClass, worker>);
}

} // namespace ZMV
