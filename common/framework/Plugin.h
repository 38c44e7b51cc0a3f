// What makes a provider class a plug-in. In a plug-in's own source:
//
//     ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
//     {
//         return ZMV::makePlugin<ZMV::ZMVFanProvider>(broker, name, {"ZMVFan", "ZMV_AutoStartFan", 30, 4});
//     }
#pragma once

#include "AutostartInstance.h"
#include "LoggedProvider.h"

// Each plug-in's own: the provider of that name, or null when it has none. The caller keeps it.
ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name);

namespace ZMV {

// A provider in its chain of layers, which starts with its plug-in. Null when the name is not its own.
LoggedProvider* makePlugin(CMPIBroker const* broker, char const* name, char const* ownName, ProviderFactory provider);

// The same for one that starts with the first request that needs it, and whom the executive calls.
LoggedProvider* makePlugin(CMPIBroker const* broker, char const* name, Worker const& worker, ProviderFactory provider);

template <class ProviderClass>
LoggedProvider* makePlugin(CMPIBroker const* broker, char const* name, Worker const& worker)
{
    return makePlugin(broker, name, worker, [](CmpiCpp::CmpiBroker const& own, Logger const& logger) {
        return std::make_unique<ProviderClass>(own, logger);
    });
}

} // namespace ZMV
