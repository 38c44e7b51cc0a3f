#include "Plugin.h"
#include "ZMVExecutiveProvider.h"

CmpiCpp::CmpiProvider* createProvider(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVExecutiveProvider>(broker, name, "ZMVExecutive");
}
