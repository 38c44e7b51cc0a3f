#include "DEVIRIzedProvider.h"

#include "ZMVEVFilters.h"
#include "associations.h"
#include "mpAlerts.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ZMV {

namespace {

// Returns the event that reports this status of the collection, or std::nullopt if there is no such event.
std::optional<MPEvent> getEventForStatus(operationalStatus status)
{
    switch (status) {
    case operationalStatus::ok: return mpStatusOk;
    case operationalStatus::degraded: return mpStatusDegraded;
    case operationalStatus::error: return mpStatusError;
    default: return std::nullopt;
    }
}

} // namespace

DEVIRIzedProvider::DEVIRIzedProvider(Logger const& logger)
    : AlertingProvider(logger),
      _inclusionFilter(logger, {.store = "DEVIRIzed",
                                .memberships = {"ZMV_MPMemberOfCollection"},
                                .readFlags = &ZMVEVFilters::getMPEVFilter,
                                .writeFlags = &ZMVEVFilters::setMPEVFilter}),
      _usesDriver(jqmirel_device_exists()),
      _mpMRA(mpMRAFactory(logger))
{
}

bool DEVIRIzedProvider::_cmpiManagedInstanceFactory()
{
    // Each pass calls this function again until it has returned true. If switchToDriverIfResponding() has published the
    // management processors in the meantime, keep the published instances.
    return _collection || publishFromAdapter(_mpMRA);
}

// Replaces all published instances by new instances for the management processors that `adapter` lists. Swaps `adapter`
// and _mpMRA. Returns false and changes nothing if the list is incomplete, or if it is unknown whether the server has a
// management processor.
bool DEVIRIzedProvider::publishFromAdapter(std::unique_ptr<MPMRA>& adapter)
{
    auto const records = readAllRecords(*adapter, _logger);
    if (!records.complete || std::ranges::any_of(records, &MPMRADataObject::isPresenceUnknown))
        return false;

    _instances.clear();
    _collection = nullptr;
    _statusView = nullptr;
    _mpMRA.swap(adapter); // the new instances read their data through _mpMRA
    std::vector<ZMV_ManagementProcessor*> processors;
    for (unsigned int number = 1; auto const& record : records)
        processors.push_back(&publishProcessor(record, number++));
    _inclusionFilter.restoreChoices(_instances);
    _collection = &publish<ZMV_MPCollection>();
    publish<ZMV_MPHostedCollection>(ComputerSystem(), *_collection);
    for (auto const* processor : processors) {
        publish<ZMV_MPComponentCS>(ComputerSystem(), *processor);
        publish<ZMV_MPMemberOfCollection>(*processor, *_collection);
        _collection->addProcessor(*processor);
    }
    _statusView = &publish<ZMV_MPConsolidatedStatusView>(*_collection);
    publish<ZMV_MPScopedConsolidatedStatusView>(*_statusView, ComputerSystem());
    return true;
}

ZMV_ManagementProcessor& DEVIRIzedProvider::publishProcessor(MPMRADataObject const& record, unsigned int number)
{
    auto const device = std::make_shared<ManagementProcessor>(*_mpMRA, record, number);
    auto& processor = publish<ZMV_ManagementProcessor>(device);
    auto& controller = publish<ZMV_ManagementController>(device);
    publish<ZMV_MPControllerMP>(processor, controller);
    for (auto const& pciAddress : record.getMPData().pciInfo)
        publish<ZMV_MPControllerPCIDevice>(controller, PCIDevice{pciAddress});
    auto& firmware = publish<ZMV_MPFirmware>(device);
    publish<ZMV_MPElementFirmwareIdentity>(firmware, processor);
    publish<ZMV_MPInstalledFirmwareIdentity>(firmware, processor);
    return processor;
}

// Updates the status of the collection if a client requests the instance of the collection. Enumerations and all other
// requests return the last known status.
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
    if (_inclusionFilter.modifyInstance(_instances, path, instance, properties)) {
        _collection->updateStatus();
        _policyChanged = true;
    }
}

uint32_t DEVIRIzedProvider::_backgroundWorker(Pass& pass)
{
    if (!_usesDriver && jqmirel_device_exists())
        switchToDriverIfResponding(pass);
    if (_collection)
        _inclusionFilter.retryFailedReads(_instances);
    if (pass.indicationsEnabled)
        raiseAlertIfUnresponsive(pass);
    updateElements(pass);
    if (_statusView) {
        updateCollection(pass);
        raiseAlertIfStatusChanged(pass);
    }
    if (_heartbeatEnabled) // the heartbeat alert is also sent while other alerts are disabled
        pass.alerts.push_back(makeHeartbeatAlert(mpIndication));
    return 0;
}

// Publishes the data from the driver instead of the data from the BMC, because the driver provides more data. Keeps the
// data from the BMC if the management processor doesn't respond to the driver, or if publishFromAdapter() fails.
void DEVIRIzedProvider::switchToDriverIfResponding(Pass& pass)
{
    std::unique_ptr<MPMRA> driver(mpMRAFactorySMIF(_logger));
    pass.lock.unlock(); // the management processor may hang, and clients must not wait for it
    bool const isResponding = !isUnresponsive(*driver);
    pass.lock.lock();
    _usesDriver = isResponding && publishFromAdapter(driver);
}

// Returns true if the management processor doesn't respond to its driver. Always returns false if the adapter uses the
// BMC instead of the driver.
bool DEVIRIzedProvider::isUnresponsive(MPMRA& adapter) const
{
    MPMRADataObject record(_logger);
    adapter.getUpdatedMPStatus(&record);
    return record.getMPData().mpInterfaceError;
}

// Raises an alert when the management processor hasn't responded in two passes in a row. The provider raises this alert
// itself, because a management processor that has never responded may not be published as a ZMV_ManagementProcessor.
void DEVIRIzedProvider::raiseAlertIfUnresponsive(Pass& pass)
{
    _unresponsivePasses = isUnresponsive(*_mpMRA) ? _unresponsivePasses + 1 : 0;
    if (_unresponsivePasses == 2)
        pass.raise(makeMPAlert(mpInterfaceFailed));
}

// Updates the status of the collection, and sends it to the base server provider. Raises an alert if a client has
// excluded or included a management processor since the last alert.
void DEVIRIzedProvider::updateCollection(Pass& pass)
{
    _collection->updateStatus();
    pass.collection = _collection->getInstance();
    if (pass.indicationsEnabled && std::exchange(_policyChanged, false))
        pass.raise({.alertClass = mpIndication,
                    .event = mpPolicyChanged,
                    .usesOtherCategory = true,
                    .element = _collection->getPath().str()});
}

// Raises an alert if the status of the collection has changed to OK, degraded or error.
void DEVIRIzedProvider::raiseAlertIfStatusChanged(Pass& pass)
{
    auto const currentStatus = _collection->getStatus();
    auto const event = getEventForStatus(currentStatus);
    if (!event)
        return;
    auto const previousStatus = std::exchange(_lastStatus, currentStatus);
    if (currentStatus == previousStatus || previousStatus == operationalStatus::unknown)
        return;
    auto const formatStatusCode = [](operationalStatus status) { return std::to_string(static_cast<int>(status)); };
    pass.raise({.alertClass = mpIndication,
                .event = *event,
                .suffix = "(Collection status changed from " + formatStatusCode(previousStatus) + " to " +
                          formatStatusCode(currentStatus) + ")",
                .element = _statusView->getPath().str()});
}

} // namespace ZMV
