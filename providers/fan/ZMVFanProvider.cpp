/*
 * Reads the lists of fans and redundancy groups, publishes elements and associations for them, and
 * keeps them current in each background pass. Each fan gets a set of elements that share one Fan
 * object. Redundancy sets and the collection are then linked to these fans, so the fans have to be
 * published first.
 */
#include "ZMVFanProvider.h"

#include "associations.h"
#include "fanAlerts.h"

namespace ZMV {

ZMVFanProvider::ZMVFanProvider(Logger const& logger)
    : AlertingProvider(logger), _fanMRA(fanMRAFactory(logger)), _fanRedundancyMRA(fanRedundancyMRAFactory(logger))
{
}

bool ZMVFanProvider::_cmpiManagedInstanceFactory()
{
    // Both lists are read before anything is published. If one is incomplete, the function returns
    // false without leaving a partial set of elements behind.
    auto const fanRecords = readAllRecords(*_fanMRA, _logger);
    auto const groupRecords = readAllRecords(*_fanRedundancyMRA, _logger);
    if (!fanRecords.complete || !groupRecords.complete)
        return false;
    if (fanRecords.empty() && groupRecords.empty())
        return true;

    std::vector<ZMV_Fan*> fans;
    for (auto const& record : fanRecords)
        fans.push_back(&publishFan(record));
    // Sets are numbered from 1 in the order of their records, but fans are matched by the group's
    // ID. If the first record has the ID 5, its set has the number 1, and its members are the fans
    // of group 5.
    for (int number = 1; auto const& record : groupRecords) {
        auto& set = publish<ZMV_FanRedundancySet>(number++, record);
        publish<ZMV_HostedFanRedundancySet>(ComputerSystem(), set);
        for (auto* const fan : fans) {
            if (fan->getRedundancyGroup() == set.id())
                publish<ZMV_MemberOfFanRedundancy>(*fan, set);
        }
    }
    _collection = &publish<ZMV_FanCollection>();
    publish<ZMV_HostedFanCollection>(ComputerSystem(), *_collection);
    for (auto* const fan : fans)
        publish<ZMV_MemberOfFanCollection>(*fan, *_collection);
    return true;
}

ZMV_Fan& ZMVFanProvider::publishFan(FanMRADataObject const& record)
{
    // All five elements hold this object, so they describe the same fan. They are published before
    // the associations, which need references to both ends.
    auto const device = std::make_shared<Fan>(record);
    auto& module = publish<ZMV_FanModule>(device);
    auto& location = publish<ZMV_FanLocation>(device);
    auto& slot = publish<ZMV_FanSlot>(device);
    auto& fan = publish<ZMV_Fan>(device);
    auto& sensor = publish<ZMV_FanSpeedSensor>(device);
    publish<ZMV_AssociatedFanSensor>(sensor, fan);
    publish<ZMV_SystemFanSensor>(ComputerSystem(), sensor);
    publish<ZMV_RealizesFan>(fan, module);
    publish<ZMV_FanInSlot>(module, slot);
    publish<ZMV_FanElementLocation>(location, module);
    publish<ZMV_SystemFan>(ComputerSystem(), fan);
    publish<ZMV_SystemPhysicalFan>(Chassis(), module);
    publish<ZMV_SystemFanSlot>(Chassis(), slot);
    return fan;
}

uint32_t ZMVFanProvider::_backgroundWorker(Pass& pass)
{
    // The collection follows after updateElements(), because its status is derived from
    // _instances. It is skipped while _collection is null.
    updateElements(pass);
    raiseHeartbeat(pass, fanIndication);
    if (_collection) {
        _collection->updateStatus(_instances);
        pass.collection = _collection->getInstance();
    }
    return 0;
}

} // namespace ZMV
