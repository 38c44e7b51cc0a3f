/*
 * Creates the Rilex provider for the given broker and provider name.
 */
#include "Plugin.h"
#include "ZMVRilexProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVRilexProvider>(broker, name, {"ZMVRilex", "ZMV_AutoStartRilex", 30, 18});
}
