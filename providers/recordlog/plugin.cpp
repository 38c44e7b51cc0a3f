#include "Plugin.h"
#include "ZMVZELRecordLogProvider.h"

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return ZMV::makePlugin<ZMV::ZMVZELRecordLogProvider>(broker, name, {"ZMVZELRecordLog", "ZMV_AutoStartZEL", 30, 36});
}
