/*
 * Creates the fan provider plugin for the given CMPI broker and name.
 */
#include "Plugin.h"
#include "ZMVFanProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVFanProvider>(broker, name, {"ZMVFan", "ZMV_AutoStartFan", 30, 4});
}
