/*
 * Publishes the CIM instances and associations for power supplies, their redundancy groups, the
 * power controller firmware and the collection around them. The factory first reads both lists and
 * publishes nothing unless both are complete. After that, the background worker refreshes the
 * elements, raises alerts and updates the collection. Changes that clients make to the inclusion
 * of a supply arrive through modifyInstance(), which leaves a flag for the next pass of the
 * worker.
 */
#include "ZMVPowerSupplyProvider.h"

#include "ZMVEVFilters.h"
#include "associations.h"
#include "powerAlerts.h"

#include <utility>
#include <vector>

namespace ZMV {

ZMVPowerSupplyProvider::ZMVPowerSupplyProvider(Logger const& logger)
    : AlertingProvider(logger),
      _inclusionFilter(logger, {.store = "ZMVPowerSupply",
                                .memberships = {"ZMV_MemberOfPowerCollection", "ZMV_MemberOfPowerRedundancy"},
                                .readFlags = &ZMVEVFilters::getPSEVFilter,
                                .writeFlags = &ZMVEVFilters::setPSEVFilter}),
      _powerSupplyMRA(powerSupplyMRAFactory(logger)),
      _powerSupplySubsystemMRA(powerSupplySubsystemMRAFactory(logger)),
      _powerSupplyRedundancyMRA(powerSupplyRedundancyMRAFactory(logger))
{
}

bool ZMVPowerSupplyProvider::_cmpiManagedInstanceFactory()
{
    auto const supplyRecords = readAllRecords(*_powerSupplyMRA, _logger);
    auto const groupRecords = readAllRecords(*_powerSupplyRedundancyMRA, _logger);
    // Must stay ahead of the first publish() call. An incomplete list then leaves nothing half
    // published, and a later attempt can start from the beginning.
    if (!supplyRecords.complete || !groupRecords.complete)
        return false;

    std::vector<ZMV_PowerSupply*> supplies;
    for (int number = 1; auto const& record : supplyRecords)
        supplies.push_back(&publishPowerSupply(number++, record));
    for (int number = 1; auto const& record : groupRecords) {
        auto& set = publish<ZMV_PowerRedundancySet>(number++, record);
        publish<ZMV_HostedPowerRedundancySet>(ComputerSystem(), set);
        // The supplies must already be published here, because each set is linked to the supplies
        // that report its group ID. The set stores plain pointers to them, so they must live at
        // least as long as the set.
        for (auto* const supply : supplies) {
            if (supply->getRedundancyGroup() != set.id())
                continue;
            publish<ZMV_MemberOfPowerRedundancy>(*supply, set);
            set.addMember(*supply);
        }
    }
    // Comes before the check for empty lists, so the firmware is published even if there are no
    // power supplies or groups. In that case _collection stays null, which the background worker
    // has to check.
    publishFirmwareIfKnown();
    if (supplyRecords.empty() && groupRecords.empty())
        return true;
    _collection = &publish<ZMV_PowerCollection>();
    publish<ZMV_HostedPowerCollection>(ComputerSystem(), *_collection);
    for (auto* const supply : supplies)
        publish<ZMV_MemberOfPowerCollection>(*supply, *_collection);
    // Runs last, when the supplies, the sets and both kinds of memberships have been published.
    _inclusionFilter.restoreChoices(_instances);
    return true;
}

ZMV_PowerSupply& ZMVPowerSupplyProvider::publishPowerSupply(int number, PowerSupplyMRADataObject const& record)
{
    // All elements of one supply share this object, so they describe the same device and status.
    // The order below matters as well: an association can only be published after both of its
    // ends.
    auto const device = std::make_shared<PowerSupply>(number, record);
    auto& module = publish<ZMV_PowerSupplyModule>(device);
    auto& location = publish<ZMV_PowerSupplyLocation>(device);
    auto& slot = publish<ZMV_PowerSupplySlot>(device);
    auto& supply = publish<ZMV_PowerSupply>(device);
    auto& meter = publish<ZMV_PowerMeter>(device);
    publish<ZMV_AssociatedPowerMeter>(meter, supply);
    publish<ZMV_SystemPowerMeter>(ComputerSystem(), meter);
    publish<ZMV_RealizesPowerSupply>(supply, module);
    publish<ZMV_PowerSupplyInSlot>(module, slot);
    publish<ZMV_PowerSupplyElementLocation>(location, module);
    publish<ZMV_SystemPowerSupply>(ComputerSystem(), supply);
    publish<ZMV_SystemPhysicalPowerSupply>(Chassis(), module);
    publish<ZMV_SystemPowerSupplySlot>(Chassis(), slot);
    return supply;
}

void ZMVPowerSupplyProvider::publishFirmwareIfKnown()
{
    // The factory and every background pass call this function, so the flag prevents the firmware
    // from being published twice. If the version is unknown, the flag stays false and the next
    // pass tries again.
    if (_isFirmwarePublished)
        return;
    for (auto const& subsystem : readAllRecords(*_powerSupplySubsystemMRA, _logger)) {
        auto const version =
            getValue(subsystem, &PowerSupplyMRASubsystemDataObject::getPowerControllerPICFirmwareVersion);
        if (!version)
            return;
        auto& firmware = publish<ZMV_PowerControllerFirmware>(*version);
        publish<ZMV_PowerControllerElementFirmwareIdentity>(firmware, ComputerSystem());
        publish<ZMV_PowerControllerInstalledFirmwareIdentity>(ComputerSystem(), firmware);
        _isFirmwarePublished = true;
    }
}

void ZMVPowerSupplyProvider::modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                            CmpiCpp::CmpiInstance const& instance, char const** properties)
{
    // Held until the function returns, so it also covers the update of the collection and the
    // flag.
    auto const lock = lockForRequest(context);
    if (!_inclusionFilter.modifyInstance(_instances, path, instance, properties))
        return;
    _collection->updateStatus(_instances);
    // The alert is left to the background worker. Several changes between two passes result in a
    // single alert, because the worker clears the flag when it reads it.
    _haveExcludedSuppliesChanged = true;
}

uint32_t ZMVPowerSupplyProvider::_backgroundWorker(Pass& pass)
{
    publishFirmwareIfKnown(); // earlier attempts may have failed because the power controller was busy
    if (_collection)
        _inclusionFilter.retryFailedReads(_instances);
    // The elements are updated before the collection, whose status is derived from its members.
    // The copy for `pass.collection` is taken last, so that it contains the new status.
    updateElements(pass);
    raiseHeartbeat(pass, powerSupplyIndication);
    if (std::exchange(_haveExcludedSuppliesChanged, false))
        pass.raise(makeExcludedSuppliesChangedAlert(_collection->getPath().str()));
    if (_collection) {
        _collection->updateStatus(_instances);
        pass.collection = _collection->getInstance();
    }
    return 0;
}

} // namespace ZMV
