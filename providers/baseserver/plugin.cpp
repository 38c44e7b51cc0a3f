#include "Plugin.h"
#include "ZMVBaseServerProvider.h"

static constexpr ZMV::Worker worker = {"ZMVBaseServer", "ZMV_AutoStartBaseServer", 30, 0};

CmpiCpp::CmpiProvider* createProvider(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVBaseServerProvider, worker>(broker, name);
}
