/*
 * Creates the Ethernet port provider through makePlugin, with the broker and name of the caller.
 */
#include "Plugin.h"
#include "ZMVEthernetPortProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVEthernetPortProvider>(broker, name,
                                                         {"ZMVEthernetPort", "ZMV_AutoStartEthernetPort", 30, 16});
}
