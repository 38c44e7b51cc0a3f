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
#include <tuple>
#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Nothing when the client doesn't say for how many seconds.
std::optional<uint32_t> durationOf(CmpiArgs const& in, Logger const& logger)
{
    try {
        return in.getArg("Duration").as<uint32_t>();
    } catch (CmpiStatus const&) {
        logger.warn(":invokeMethod Identify, failed to extract Duration arg");
        return std::nullopt;
    }
}

// Whether the same drives, volumes and enclosures belong together in the same way.
bool hangTogetherAlike(RilexState const& one, RilexState const& other)
{
    auto const drive = [](RilexPhysicalDisk const& record) {
        return std::tuple(record.identity(), record.getId(), record.getConfiguration(), record.getEnclosureBoxNumber(),
                          record.getBay());
    };
    auto const volume = [](RilexLogicalDisk const& record) {
        return std::tuple(record.identity(), record.dataDrives(), record.spares(), record.getLogicalVolumeType(),
                          record.getLogicalVolumeNumber(), record.getRelatedLUN());
    };
    auto const areEqual = [](auto const& records, auto const& others, auto key) {
        return std::ranges::equal(lastOf(records), lastOf(others), {}, key, key);
    };
    return areEqual(one.drives, other.drives, drive) && areEqual(one.volumes, other.volumes, volume) &&
           areEqual(one.enclosures, other.enclosures, &RilexEnclosure::identity);
}

// A drive in another bay is published anew: other ports lead to it, or it is another one that tells the same number.
bool isWhereItWas(PublishedDrive const& device, RilexPhysicalDisk const& record)
{
    return record.isInBayOf(device.drive->first);
}

bool isWhereItWas(auto const&, auto const&)
{
    return true;
}

} // namespace

ZMVRilexProvider::ZMVRilexProvider(CmpiBroker const& broker, Logger const& logger)
    : AlertingProvider(broker, logger), _adapter(internalRilexControllerMRAFactory(logger))
{
}

bool ZMVRilexProvider::_cmpiManagedInstanceFactory()
{
    auto* hardware = _adapter->getFirstData();
    if (!_collection && (hardware || !_adapter->isComplete()))
        publishCollection();
    int index = 0;
    for (; hardware; hardware = _adapter->getNextData(hardware)) {
        if (!_controllers.contains(++index) && hardware->current()->data.lastKnown())
            publishController(index, *hardware);
    }
    _isComplete = _adapter->isComplete() && std::cmp_equal(_controllers.size(), index);
    return _isComplete;
}

void ZMVRilexProvider::publishCollection()
{
    _collection = &publish<ZMV_VZStorageSpecificCollection>();
    publish<ZMV_VZStorageGroupHostedCollection>(ComputerSystem(), *_collection);
}

uint32_t ZMVRilexProvider::_backgroundWorker(Pass& pass)
{
    raiseHeartbeat(pass, rilexIndication);
    followNames(); // first, since alerts tell paths
    for (auto& [index, published] : _controllers)
        takeNewState(published, pass);
    updateElements(pass);
    if (_collection) {
        _collection->updateStatus(_instances, _isComplete);
        pass.collection = _collection->getInstance();
    }
    return 0;
}

void ZMVRilexProvider::takeNewState(PublishedController& published, Pass& pass)
{
    auto& controller = published.controller;
    auto const now = controller.hardware.current();
    auto const before = std::exchange(published.told, now);
    if (std::exchange(published.isNew, false))
        raiseFirstAlerts(pass, published, {}, *before);
    auto const shown = std::exchange(controller.state, now);
    followDevices(published, *shown);
    raiseFirstAlerts(pass, published, *before, *now);
    raiseAlertsOfChanges(pass, published, *before, *now, _logger);
    if (now != before) // else the controller hasn't been read since
        published.toldEarlier = before;
}

void ZMVRilexProvider::followNames()
{
    auto const hasNewName = [](auto const& entry) { return entry.second.controller.hasNewName(); };
    if (std::ranges::none_of(_controllers, hasNewName))
        return;
    auto const former = std::exchange(_controllers, {});
    _instances.clear();
    publishCollection();
    for (auto const& [index, published] : former) {
        auto& again = publishController(index, published.controller.hardware);
        again.isNew = published.isNew;
        again.told = published.told;
        again.toldEarlier = published.toldEarlier;
    }
}

void ZMVRilexProvider::followDevices(PublishedController& published, RilexState const& before)
{
    auto const& now = *published.controller.state;
    bool const linksStay = hangTogetherAlike(before, now);
    if (!linksStay)
        _instances.remove(std::exchange(published.links, {}));
    follow(published, published.enclosures, lastOf(now.enclosures));
    follow(published, published.drives, lastOf(now.drives));
    follow(published, published.volumes, lastOf(now.volumes));
    if (!linksStay)
        publishLinks(published);
    publishLicenses(published, firstOf(before.licenses, now.licenses)); // these stay as they were told first
}

template <class Device, class Record>
void ZMVRilexProvider::follow(PublishedController const& published, std::map<RilexIdentity, Device>& devices,
                              std::vector<Record> const& records)
{
    Members gone;
    std::erase_if(devices, [&](auto const& device) {
        auto const* const record = findRecord(records, device.first);
        if (record && isWhereItWas(device.second, *record))
            return false;
        std::ranges::copy(device.second.instances, std::back_inserter(gone));
        return true;
    });
    if (!gone.empty())
        _instances.remove(gone);
    for (auto const& record : records) {
        auto& device = devices[record.identity()];
        auto const news = getInstancesPublishedBy([&] { publishMissing(published, device, record); });
        device.instances.insert(device.instances.end(), news.begin(), news.end());
    }
}

void ZMVRilexProvider::invokeProviderMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                            CmpiName const& method, CmpiArgs const& in, CmpiMethodResult& result)
{
    constexpr uint32_t done = 0, refused = 2, noSuchMethod = 17, longest = UINT32_MAX / 10;
    auto const lock = lockForRequest(context);
    auto const* const member = _instances.getManagedInstance(ZMVUtil::replaceHostName(path));
    auto const* const target = method == "Identify" ? dynamic_cast<Identifiable const*>(member) : nullptr;
    auto const seconds = target ? durationOf(in, _logger) : std::nullopt;
    if (!seconds) {
        result.deliver(noSuchMethod);
        return;
    }
    bool const isDone = target->identify(std::min(*seconds, longest) * 10) == 0;
    result.deliver(isDone ? done : refused);
}

} // namespace ZMV
