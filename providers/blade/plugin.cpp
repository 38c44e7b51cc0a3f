/*
 * Gives the broker a plugin that is built around ZMVRackvaneLiteProvider and carries the requested
 * name.
 */
#include "Plugin.h"
#include "ZMVRackvaneLiteProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVRackvaneLiteProvider>(broker, name,
                                                         {"ZMVRackvaneLite", "ZMV_AutoStartRackvane", 30, 32});
}
