#include "Plugin.h"
#include "ZMVBaseServerProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVBaseServerProvider>(broker, name,
                                                       {"ZMVBaseServer", "ZMV_AutoStartBaseServer", 30, 0});
}
