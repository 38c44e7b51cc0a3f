#include "DEVIRIzedProvider.h"

#include "ZMVEVFilters.h"
#include "associations.h"
#include "mpAlerts.h"

#include <algorithm>
#include <vector>

namespace ZMV {

DEVIRIzedProvider::DEVIRIzedProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : AlertingProvider(broker, logger),
      _inclusion(logger, {.store = "DEVIRIzed",
                          .memberships = {"ZMV_MPMemberOfCollection"},
                          .readFlags = &ZMVEVFilters::getMPEVFilter,
                          .writeFlags = &ZMVEVFilters::setMPEVFilter}),
      _hasDriver(jqmirel_device_exists()),
      _mpMRA(mpMRAFactory(logger))
{
}

bool DEVIRIzedProvider::_cmpiManagedInstanceFactory()
{
    return _collection || publishFrom(_mpMRA); // a pass may have found the driver
}

// In place of what is published from another adapter. False, without a change, while it isn't known which processors
// there are.
bool DEVIRIzedProvider::publishFrom(std::unique_ptr<MPMRA>& adapter)
{
    auto const records = readAllRecords(*adapter, _logger);
    if (!records.complete || std::ranges::any_of(records, &MPMRADataObject::isUnread))
        return false;

    _instances.clear();
    _collection = nullptr;
    _mpMRA.swap(adapter);
    std::vector<ZMV_ManagementProcessor*> processors;
    for (unsigned int number = 1; auto const& record : records)
        processors.push_back(&publishProcessor(record, number++));
    _inclusion.restoreChoices(_instances);
    _collection = &publish<ZMV_MPCollection>(_news);
    publish<ZMV_MPHostedCollection>(ComputerSystem(), *_collection);
    for (auto const* processor : processors) {
        publish<ZMV_MPComponentCS>(ComputerSystem(), *processor);
        publish<ZMV_MPMemberOfCollection>(*processor, *_collection);
        _collection->add(*processor);
    }
    // The last one, so that a pass shows it the new status.
    auto& view = publish<ZMV_MPConsolidatedStatusView>(*_collection, _news);
    publish<ZMV_MPScopedConsolidatedStatusView>(view, ComputerSystem());
    return true;
}

ZMV_ManagementProcessor& DEVIRIzedProvider::publishProcessor(MPMRADataObject const& record, unsigned int number)
{
    auto const device = std::make_shared<ManagementProcessor>(*_mpMRA, record, number);
    auto& processor = publish<ZMV_ManagementProcessor>(device);
    auto& controller = publish<ZMV_ManagementController>(device);
    publish<ZMV_MPControllerMP>(processor, controller);
    for (auto const& place : record.getMPData().pciInfo)
        publish<ZMV_MPControllerPCIDevice>(controller, PCIDevice{place});
    auto& firmware = publish<ZMV_MPFirmware>(device);
    publish<ZMV_MPElementFirmwareIdentity>(firmware, processor);
    publish<ZMV_MPInstalledFirmwareIdentity>(firmware, processor);
    return processor;
}

// Whoever asks for the collection alone gets its status as it is now.
void DEVIRIzedProvider::getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                    char const** properties, CmpiCpp::CmpiInstanceResult& result)
{
    if (auto const lock = lockForRequest(context); _collection && path.getClassName() == _collection->getClassName())
        _collection->updateStatus();
    AlertingProvider::getInstance(context, path, properties, result);
}

void DEVIRIzedProvider::modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                       CmpiCpp::CmpiInstance const& instance, char const** properties)
{
    auto const lock = lockForRequest(context);
    if (_inclusion.modifyInstance(_instances, path, instance, properties))
        _collection->changePolicy();
}

uint32_t DEVIRIzedProvider::_backgroundWorker(Pass& pass)
{
    if (!_hasDriver && jqmirel_device_exists())
        followDriver(pass);
    if (_collection)
        _inclusion.retryFailedReads(_instances);
    if (pass.indicationsEnabled)
        reportSilence(pass);
    updateElements(pass);
    if (_heartbeatEnabled) // whether alerts are on or not
        pass.alerts.push_back(makeHeartbeatAlert(mpIndication));
    return 0;
}

// The BMC tells less of the processor than its own driver, but counts until the processor answers that one.
void DEVIRIzedProvider::followDriver(Pass& pass)
{
    std::unique_ptr<MPMRA> driver(mpMRAFactorySMIF(_logger));
    pass.lock.unlock(); // it may hang
    bool const answers = !isSilent(*driver);
    pass.lock.lock();
    _hasDriver = answers && publishFrom(driver);
}

bool DEVIRIzedProvider::isSilent(MPMRA& adapter) const
{
    MPMRADataObject record(_logger);
    adapter.getUpdatedMPStatus(&record);
    return record.getMPData().mpInterfaceError;
}

// Not the published processor's task: one that is silent from the start on isn't always published.
void DEVIRIzedProvider::reportSilence(Pass& pass)
{
    _failedReadings = isSilent(*_mpMRA) ? _failedReadings + 1 : 0;
    if (_failedReadings == 2)
        pass.raise(mpAlert(mpInterfaceFailed));
}

} // namespace ZMV
