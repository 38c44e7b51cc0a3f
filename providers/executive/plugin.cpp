/*
 * Creates the executive's plugin, giving makePlugin a factory that builds the provider from a
 * logger.
 */
#include "Plugin.h"
#include "ZMVExecutiveProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin(broker, name, "ZMVExecutive",
                           [](auto const& logger) { return std::make_unique<ZMV::ZMVExecutiveProvider>(logger); });
}
