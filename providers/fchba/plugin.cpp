#include "Plugin.h"
#include "ZMVFCHBAProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVFCHBAProvider>(broker, name, {"ZMVFCHBA", "ZMV_AutoStartFCHBA", 30, 20});
}
