#include "Plugin.h"
#include "ZMVPowerSupplyProvider.h"

static constexpr ZMV::Worker worker = {"ZMVPowerSupply", "ZMV_AutoStartPowerSupply", 30, 8};

CmpiCpp::CmpiProvider* createProvider(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVPowerSupplyProvider, worker>(broker, name);
}
