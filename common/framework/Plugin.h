// Functions that create the provider of a CMPI plug-in. Each plug-in has a file "plugin.cpp" like this:
//
//     ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
//     {
//         return ZMV::makePlugin<ZMV::ZMVFanProvider>(broker, name, {"ZMVFan", "ZMV_AutoStartFan", 30, 4});
//     }
#pragma once

#include "AutostartInstance.h"
#include "LoggedProvider.h"

// Each plug-in defines this function. It returns a new provider, which is deleted when its last reference is released
// (see CmpiProvider::release()). Returns null if the plug-in has no provider with this name.
ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name);

namespace ZMV {

// Creates a provider by calling the factory, and adds the layers that log and time its requests. Returns null if
// requestedName, which comes from the object manager, isn't the provider's own name.
LoggedProvider* makePlugin(CMPIBroker const* broker, char const* requestedName, char const* ownName,
                           ProviderFactory factory);

// Like the other function, but for a provider that the executive calls regularly. The factory is only called by the
// first request that needs the provider.
LoggedProvider* makePlugin(CMPIBroker const* broker, char const* requestedName, Worker const& worker,
                           ProviderFactory factory);

template <class ProviderClass>
LoggedProvider* makePlugin(CMPIBroker const* broker, char const* requestedName, Worker const& worker)
{
    return makePlugin(broker, requestedName, worker, [](CmpiCpp::CmpiBroker const& own, Logger const& logger) {
        return std::make_unique<ProviderClass>(own, logger);
    });
}

} // namespace ZMV
