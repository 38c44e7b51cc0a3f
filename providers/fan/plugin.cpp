#include "Plugin.h"
#include "ZMVFanProvider.h"

static constexpr ZMV::Worker worker = {"ZMVFan", "ZMV_AutoStartFan", 30, 4};

CmpiCpp::CmpiProvider* createProvider(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVFanProvider, worker>(broker, name);
}
