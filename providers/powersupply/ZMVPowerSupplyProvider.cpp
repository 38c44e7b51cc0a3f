#include "ZMVPowerSupplyProvider.h"

#include "ZMVEVFilters.h"
#include "ZMV_PowerCollection.h"
#include "ZMV_PowerControllerFirmware.h"
#include "ZMV_PowerMeter.h"
#include "ZMV_PowerRedundancySet.h"
#include "ZMV_PowerSupply.h"
#include "ZMV_PowerSupplyIndication.h"
#include "ZMV_PowerSupplyLocation.h"
#include "ZMV_PowerSupplyModule.h"
#include "ZMV_PowerSupplySlot.h"
#include "associations.h"

#include <utility>

namespace ZMV {

ZMVPowerSupplyProvider::ZMVPowerSupplyProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : Provider(broker, logger),
      _inclusion(logger, {.device = "powerSupply",
                          .memberships = {"ZMV_MemberOfPowerCollection", "ZMV_MemberOfPowerRedundancy"},
                          .readFlags = &ZMVEVFilters::getPSEVFilter,
                          .writeFlags = &ZMVEVFilters::setPSEVFilter,
                          .writeName = "setPSEVfilter"}),
      _powerSupplyMRA(powerSupplyMRAFactory(logger)),
      _powerSupplySubsystemMRA(powerSupplySubsystemMRAFactory(logger)),
      _powerSupplyRedundancyMRA(powerSupplyRedundancyMRAFactory(logger)),
      _system(ZMVUtil::getComputerSystemPath()),
      _chassis(ZMVUtil::getChassisPath())
{
    _cmpiManagedInstanceFactory();
}

ZMVPowerSupplyProvider::~ZMVPowerSupplyProvider()
{
    _logger.info("dxtor() unloading provider");
}

void ZMVPowerSupplyProvider::_cmpiManagedInstanceFactory()
{
    _logger.info("_cmpiManagedInstanceFactory");
    forEachRecord(*_powerSupplyMRA, "_powerSupplyMRA",
                  [&](auto const& data, int number) { publishSupply(number, data); });
    int const sets = forEachRecord(*_powerSupplyRedundancyMRA, "_powerSupplyRedundancyMRA",
                                   [&](auto const& data, int number) { publishRedundancySet(number, data); });
    forEachRecord(*_powerSupplySubsystemMRA, "_powerSupplySubsystemMRA",
                  [&](auto const& data, int) { publishFirmware(data); });
    if (!_supplies.empty() || sets > 0)
        publishCollection();
}

void ZMVPowerSupplyProvider::publishSupply(int number, PowerSupplyMRADataObject const& data)
{
    bool const present = !bayOf(number, data).isAbsent();
    bool const measured = present && valueOf(data, &PowerSupplyMRADataObject::getPowerSupplyTotalOutputPower);
    if (!present)
        _logger.info("Factory Power Supply %d invisible", number);

    auto& module = publish<ZMV_PowerSupplyModule>(present, number, data);
    auto& location = publish<ZMV_PowerSupplyLocation>(present, number, data);
    auto& slot = publish<ZMV_PowerSupplySlot>(true, number, data);
    auto& supply = publish<ZMV_PowerSupply>(present, number, data);
    auto& meter = publish<ZMV_PowerMeter>(measured, number, data);
    publish<ZMV_AssociatedPowerMeter>(measured, meter, supply);
    publish<ZMV_SystemPowerMeter>(measured, _system, meter);
    publish<ZMV_RealizesPowerSupply>(present, supply, module);
    publish<ZMV_PowerSupplyInSlot>(present, module, slot);
    publish<ZMV_PowerSupplyElementLocation>(present, location, module);
    publish<ZMV_SystemPowerSupply>(present, _system, supply);
    publish<ZMV_SystemPhysicalPowerSupply>(present, _chassis, module);
    publish<ZMV_SystemPowerSupplySlot>(true, _chassis, slot);
    _supplies.push_back(&supply);
}

void ZMVPowerSupplyProvider::publishRedundancySet(int number, PowerSupplyMRARedundancyDataObject const& data)
{
    auto& set = publish<ZMV_PowerRedundancySet>(true, number, data);
    publish<ZMV_HostedPowerRedundancySet>(true, _system, set);
    for (auto* const supply : _supplies) {
        if (supply->redundancyGroup() != set.id())
            continue;
        publish<ZMV_MemberOfPowerRedundancy>(supply->visible(), *supply, set);
        set.addMember(*supply);
    }
}

void ZMVPowerSupplyProvider::publishFirmware(PowerSupplyMRASubsystemDataObject const& data)
{
    auto const version = valueOf(data, &PowerSupplyMRASubsystemDataObject::getPowerControllerPICFirmwareVersion);
    if (!version)
        return;
    auto& firmware = publish<ZMV_PowerControllerFirmware>(true, *version);
    publish<ZMV_PowerControllerElementFirmwareIdentity>(true, firmware, _system);
    publish<ZMV_PowerControllerInstalledFirmwareIdentity>(true, _system, firmware);
}

void ZMVPowerSupplyProvider::publishCollection()
{
    _collection = &publish<ZMV_PowerCollection>(true);
    publish<ZMV_HostedPowerCollection>(true, _system, *_collection);
    for (auto* const supply : _supplies)
        publish<ZMV_MemberOfPowerCollection>(supply->visible(), *supply, *_collection);

    _logger.info("calling makeDataStore for powerCollection...");
    _inclusion.open(makeDataStore("ZMVPowerSupply"));
    _inclusion.restore(_instances);
}

void ZMVPowerSupplyProvider::modifyInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const& path,
                                            CmpiCpp::CmpiInstance const& instance, char const** properties)
{
    _logger.info("modifyInstance()");
    std::lock_guard const lock(_mutex);
    if (!_inclusion.modifyInstance(_instances, path, instance, properties))
        return;
    _logger.info("ModifyInstance returns modified is true...");
    _logger.info("Found powerCollection...");
    _collection->updateStatus(_instances);
    _logger.info("setting policy changed flag");
    _policyChanged = true;
}

uint32_t ZMVPowerSupplyProvider::_backgroundWorker(CmpiCpp::CmpiContext const& context)
{
    _logger.info("::_backgroundWorker");
    bool const policyChanged = std::exchange(_policyChanged, false);
    followHardware(context);
    if (_collection)
        _collection->updateStatus(_instances);
    if (_indicationsEnabled) {
        ZMV_PowerSupplyIndication sender(_logger, rootNameSpace);
        if (_heartbeatEnabled)
            sender.sendHeartbeat(context);
        if (policyChanged)
            sender.sendPolicyChanged(_collection->getPath().str(), context);
    }
    if (_collection)
        ZMVUtil::postStatus(_logger, context, _collection->getInstance());
    return 0;
}

} // namespace ZMV
