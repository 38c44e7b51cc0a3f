/*
 * Creates the plug-in that connects ZMVMemoryProvider to the CIM broker.
 */
#include "Plugin.h"
#include "ZMVMemoryProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVMemoryProvider>(broker, name, {"ZMVMemory", "ZMV_AutoStartMemory", 30, 6});
}
