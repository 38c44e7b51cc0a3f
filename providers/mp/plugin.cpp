/*
 * Creates the plugin object that serves the CMPI broker's provider requests.
 */
#include "Plugin.h"
#include "DEVIRIzedProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::DEVIRIzedProvider>(broker, name, {"DEVIRIzed", "ZMV_AutoStartMP", 30, 30});
}
