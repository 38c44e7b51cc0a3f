#include "ZMVRilexProvider.h"

#include "Drive.h"
#include "Identifiable.h"
#include "ZMV_VZStorageSpecificCollection.h"
#include "associations.h"
#include "changes.h"
#include "rilexAlerts.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Returns the number of seconds for which the lights of the drives should blink. Returns std::nullopt if the client
// hasn't passed a valid number.
std::optional<uint32_t> readDuration(CmpiArgs const& in, Logger const& logger)
{
    try {
        return in.getArg("Duration").as<uint32_t>();
    } catch (CmpiStatus const&) {
        logger.warn(":invokeMethod Identify, failed to extract Duration arg");
        return std::nullopt;
    }
}

// Returns true if the drive is still in the same bay. Otherwise, the caller must publish it as a new drive: it may have
// different paths, or it may be another drive that reports the same serial number.
bool canStayPublished(PublishedDrive const& device, RilexPhysicalDisk const& record)
{
    return record.isInSameBayAs(device.drive->initialRecord);
}

// Volumes and enclosures stay published as long as the controller lists them.
bool canStayPublished(auto const&, auto const&)
{
    return true;
}

} // namespace

ZMVRilexProvider::ZMVRilexProvider(Logger const& logger)
    : AlertingProvider(logger), _adapter(internalRilexControllerMRAFactory(logger))
{
}

bool ZMVRilexProvider::_cmpiManagedInstanceFactory()
{
    auto* hardware = _adapter->getFirstData();
    if (!_collection && (hardware || !_adapter->isComplete()))
        publishCollection();
    int index = 0;
    for (; hardware; hardware = _adapter->getNextData(hardware)) {
        if (!_controllers.contains(++index) && hardware->getState()->data.lastKnown())
            publishController(index, *hardware);
    }
    _areAllControllersPublished = _adapter->isComplete() && std::cmp_equal(_controllers.size(), index);
    return _areAllControllersPublished;
}

void ZMVRilexProvider::publishCollection()
{
    _collection = &publish<ZMV_VZStorageSpecificCollection>();
    publish<ZMV_VZStorageGroupHostedCollection>(ComputerSystem(), *_collection);
}

uint32_t ZMVRilexProvider::_backgroundWorker(Pass& pass)
{
    raiseHeartbeat(pass, rilexIndication);
    // Update the paths of the instances before raising alerts. The paths contain the serial number of the controller,
    // and the alerts contain the paths.
    republishIfSerialNumberChanged();
    // Remove the associations of all controllers in one call, because each call of remove() checks all instances.
    _instances.remove(std::exchange(_deviceAssociations, {}));
    for (auto& [index, publishedController] : _controllers)
        updateControllerAndRaiseAlerts(publishedController, pass);
    updateElements(pass);
    if (_collection) {
        bool const isHanging = std::ranges::any_of(_controllers, [](auto const& entry) {
            return host::getMonotonicSeconds() - entry.second.lastReadTime > std::chrono::minutes(5);
        });
        _collection->updateStatus(_instances, _areAllControllersPublished && !isHanging);
        pass.collection = _collection->getInstance();
    }
    return 0;
}

void ZMVRilexProvider::updateControllerAndRaiseAlerts(PublishedController& publishedController, Pass& pass)
{
    auto& lastCheckedState = publishedController.lastCheckedState;
    auto& previousCheckedState = publishedController.previousCheckedState;
    // The first pass also checks the state that was published first. Otherwise, it would only find changes since then.
    if (!previousCheckedState) {
        previousCheckedState = std::make_shared<RilexState const>();
        raiseAlertsForChanges(pass, publishedController, *previousCheckedState, *lastCheckedState, _logger);
    }
    auto const newState = publishedController.controller.hardware.getState();
    publishedController.controller.publishedState = newState;
    updateDevices(publishedController);
    if (newState == lastCheckedState)
        return;
    raiseAlertsForChanges(pass, publishedController, *lastCheckedState, *newState, _logger);
    previousCheckedState = std::exchange(lastCheckedState, newState);
    publishedController.lastReadTime = host::getMonotonicSeconds();
}

void ZMVRilexProvider::republishIfSerialNumberChanged()
{
    auto const hasNewSerialNumber = [](auto const& entry) { return entry.second.controller.hasNewSerialNumber(); };
    if (std::ranges::none_of(_controllers, hasNewSerialNumber))
        return;
    auto const previousControllers = std::exchange(_controllers, {});
    _instances.clear();
    _deviceAssociations.clear();
    publishCollection();
    for (auto const& [index, previous] : previousControllers) {
        auto& republished = publishController(index, previous.controller.hardware);
        republished.lastCheckedState = previous.lastCheckedState;
        republished.previousCheckedState = previous.previousCheckedState;
    }
}

void ZMVRilexProvider::updateDevices(PublishedController& publishedController)
{
    auto const& state = *publishedController.controller.publishedState;
    updateDevicesOfKind(publishedController, publishedController.enclosures, getLastKnownRecords(state.enclosures));
    updateDevicesOfKind(publishedController, publishedController.drives, getLastKnownRecords(state.drives));
    updateDevicesOfKind(publishedController, publishedController.volumes, getLastKnownRecords(state.volumes));
    publishDeviceAssociations(publishedController);
    publishLicenses(publishedController);
}

template <class Device, class Record>
void ZMVRilexProvider::updateDevicesOfKind(PublishedController const& publishedController,
                                           std::map<RilexIdentity, Device>& devices, std::vector<Record> const& records)
{
    Members removedInstances;
    std::erase_if(devices, [&](auto const& device) {
        auto const* const record = findRecord(records, device.first);
        if (record && canStayPublished(device.second, *record))
            return false;
        std::ranges::copy(device.second.instances, std::back_inserter(removedInstances));
        return true;
    });
    if (!removedInstances.empty())
        _instances.remove(removedInstances);
    for (auto const& record : records) {
        auto& device = devices[record.getIdentity()];
        auto const newInstances =
            getInstancesPublishedBy([&] { publishMissingInstances(publishedController, device, record); });
        device.instances.insert(device.instances.end(), newInstances.begin(), newInstances.end());
    }
}

void ZMVRilexProvider::invokeProviderMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                            CmpiName const& method, CmpiArgs const& in, CmpiMethodResult& result)
{
    constexpr uint32_t done = 0, refused = 2, invalidRequest = 17, maxSeconds = UINT32_MAX / 10;
    auto lock = lockForRequest(context);
    auto const* const member = _instances.getManagedInstance(ZMVUtil::replaceHostName(path));
    auto const* const identifiable = method == "Identify" ? dynamic_cast<Identifiable const*>(member) : nullptr;
    auto const seconds = identifiable ? readDuration(in, _logger) : std::nullopt;
    if (!seconds) {
        result.deliver(invalidRequest);
        return;
    }
    auto const [controller, drives] = identifiable->getDrives();
    lock.unlock(); // so that passes can still check the other controllers if this one hangs
    auto const identifyLock = _identifyMutex.lockWithTimeout();
    bool const isAccepted = controller.identifyPhysicalDisks(drives, std::min(*seconds, maxSeconds) * 10) == 0;
    result.deliver(isAccepted ? done : refused);
}

} // namespace ZMV
