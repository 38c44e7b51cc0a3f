#include "Plugin.h"
#include "ZMVPowerSupplyProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVPowerSupplyProvider>(broker, name,
                                                        {"ZMVPowerSupply", "ZMV_AutoStartPowerSupply", 30, 8});
}
