#include "Plugin.h"
#include "ZMVQKInstallerProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVQKInstallerProvider>(broker, name,
                                                        {"ZMVQKInstaller", "ZMV_AutoStartQKInstaller", 10, 34});
}
