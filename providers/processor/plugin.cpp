#include "Plugin.h"
#include "ZMVCPUProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVCPUProvider>(broker, name, {"ZMVCPU", "ZMV_AutoStartCPU", 30, 2});
}
