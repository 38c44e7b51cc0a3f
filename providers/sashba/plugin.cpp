/*
 * Creates the plug-in's provider object, with its names and numeric settings, through
 * makePlugin().
 */
#include "Plugin.h"
#include "ZMVSASHBAProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVSASHBAProvider>(broker, name, {"ZMVSASHBA", "ZMV_AutoStartSASHBA", 30, 28});
}
