// Functions that create the provider of a CMPI plug-in. Each plug-in has a file "plugin.cpp" like this:
//
//     ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
//     {
//         return ZMV::makePlugin<ZMV::ZMVFanProvider>(broker, name, {"ZMVFan", "ZMV_AutoStartFan", 30, 4});
//     }
#pragma once

#include "AutostartInstance.h"
#include "LoggedProvider.h"

// Creates the provider of a plug-in. Each plug-in defines this function. Returns null if the plug-in has no provider
// with this name. The provider is deleted when its last reference is released (see CmpiProvider::release()).
ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name);

namespace ZMV {

// Creates a provider and the layers that log its requests (see ProviderLayer.h). Returns null if requestedName, which
// comes from the object manager, isn't ownName.
LoggedProvider* makePlugin(CMPIBroker const* broker, char const* requestedName, char const* ownName,
                           ProviderFactory factory);

// Creates the layers of a provider that checks its hardware regularly, whenever the provider ZMVExecutive calls it. The
// provider itself is created later, by the first request that needs it. Returns null if requestedName isn't the name in
// `worker`.
LoggedProvider* makePlugin(CMPIBroker const* broker, char const* requestedName, Worker const& worker,
                           ProviderFactory factory);

template <class ProviderClass>
LoggedProvider* makePlugin(CMPIBroker const* broker, char const* requestedName, Worker const& worker)
{
    return makePlugin(broker, requestedName, worker,
                      [](Logger const& logger) { return std::make_unique<ProviderClass>(logger); });
}

} // namespace ZMV
