#include "ZMVFanProvider.h"

#include "ZMV_Fan.h"
#include "ZMV_FanCollection.h"
#include "ZMV_FanIndication.h"
#include "ZMV_FanLocation.h"
#include "ZMV_FanModule.h"
#include "ZMV_FanRedundancySet.h"
#include "ZMV_FanSlot.h"
#include "ZMV_FanSpeedSensor.h"
#include "associations.h"

namespace ZMV {

ZMVFanProvider::ZMVFanProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : Provider(broker, logger),
      _fanMRA(fanMRAFactory(logger)),
      _fanRedundancyMRA(fanRedundancyMRAFactory(logger)),
      _system(ZMVUtil::getComputerSystemPath()),
      _chassis(ZMVUtil::getChassisPath())
{
    _cmpiManagedInstanceFactory();
}

ZMVFanProvider::~ZMVFanProvider()
{
    _logger.info("dxtor() unloading provider");
}

void ZMVFanProvider::_cmpiManagedInstanceFactory()
{
    _logger.info("_cmpiManagedInstanceFactory");
    forEachRecord(*_fanMRA, "_fanMRA", [&](auto const& data, int) { publishFan(data); });
    int const sets = forEachRecord(*_fanRedundancyMRA, "_fanRedundancyMRA",
                                   [&](auto const& data, int number) { publishRedundancySet(number, data); });
    if (!_fans.empty() || sets > 0)
        publishCollection();
}

void ZMVFanProvider::publishFan(FanMRADataObject const& data)
{
    bool const present = !bayOf(data).isAbsent();
    bool const measured = present && (percentSpeedOf(data) || speedOf(data));

    auto& module = publish<ZMV_FanModule>(present, data);
    auto& location = publish<ZMV_FanLocation>(present, data);
    auto& slot = publish<ZMV_FanSlot>(true, data);
    auto& fan = publish<ZMV_Fan>(present, data);
    auto& sensor = publish<ZMV_FanSpeedSensor>(measured, data);
    publish<ZMV_AssociatedFanSensor>(measured, sensor, fan);
    publish<ZMV_SystemFanSensor>(measured, _system, sensor);
    publish<ZMV_RealizesFan>(present, fan, module);
    publish<ZMV_FanInSlot>(present, module, slot);
    publish<ZMV_FanElementLocation>(present, location, module);
    publish<ZMV_SystemFan>(present, _system, fan);
    publish<ZMV_SystemPhysicalFan>(present, _chassis, module);
    publish<ZMV_SystemFanSlot>(true, _chassis, slot);
    _fans.push_back(&fan);
}

void ZMVFanProvider::publishRedundancySet(int number, FanMRARedundancyDataObject const& data)
{
    auto& set = publish<ZMV_FanRedundancySet>(true, number, data);
    publish<ZMV_HostedFanRedundancySet>(true, _system, set);
    for (auto* const fan : _fans) {
        if (fan->redundancyGroup() == set.id())
            publish<ZMV_MemberOfFanRedundancy>(fan->visible(), *fan, set);
    }
}

void ZMVFanProvider::publishCollection()
{
    _collection = &publish<ZMV_FanCollection>(true);
    publish<ZMV_HostedFanCollection>(true, _system, *_collection);
    for (auto* const fan : _fans)
        publish<ZMV_MemberOfFanCollection>(fan->visible(), *fan, *_collection);
}

uint32_t ZMVFanProvider::_backgroundWorker(CmpiCpp::CmpiContext const& context)
{
    _logger.info("::_backgroundWorker");
    followHardware(context);
    if (_collection)
        _collection->updateStatus(_instances);
    if (_indicationsEnabled && _heartbeatEnabled)
        ZMV_FanIndication(_logger, rootNameSpace).sendHeartbeat(context);
    if (_collection)
        ZMVUtil::postStatus(_logger, context, _collection->getInstance());
    return 0;
}

} // namespace ZMV
