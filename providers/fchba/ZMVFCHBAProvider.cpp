#include "ZMVFCHBAProvider.h"

#include "associations.h"

#include <algorithm>
#include <numeric>

namespace ZMV {

namespace {

using Record = std::shared_ptr<FcHbaAdapter>;

// Keys are made of these.
bool isNamed(Record const& adapter)
{
    return !adapter->nodeWWNtoString().empty();
}
bool isNamed(FcHbaPort port)
{
    return !port.portWWNtoString().empty();
}

// How much is known of an adapter: that it is there, what it is, or all ports, too.
constexpr int everything = 3;
int answersOf(Record const& adapter)
{
    bool const hasAllPorts = std::ranges::all_of(adapter->ports, [](auto const& port) { return isNamed(port); });
    return !isNamed(adapter) ? 1 : !hasAllPorts ? 2 : everything;
}

int answersOf(std::vector<Record> const& adapters)
{
    return std::accumulate(adapters.begin(), adapters.end(), 0,
                           [](int sum, Record const& adapter) { return sum + answersOf(adapter); });
}

// The functions of a card share its serial number. Where one can't be read, its place tells.
bool areOnOneCard(Record const& one, Record const& other)
{
    if (isNamed(one) && isNamed(other))
        return one->getSerialNumber() == other->getSerialNumber();
    pcidev_t place, otherPlace;
    return one->getPCIInfo(place) == 0 && other->getPCIInfo(otherPlace) == 0 && place.segment == otherPlace.segment &&
           place.bus == otherPlace.bus && place.device == otherPlace.device;
}

} // namespace

// Whether everything could be read. What an earlier search has found and this one can't read stays.
bool ZMVFCHBAProvider::search()
{
    FcHbaMRA library(_logger);
    std::vector<Record> found;
    int failure = 0;
    auto status = FCHBA_ADAPTER_OK;
    for (Record next(library.getFirstData(status));; next.reset(library.getNextData(next.get(), status))) {
        if (status != FCHBA_ADAPTER_OK)
            failure = status;
        if (!next)
            break;
        found.push_back(next);
    }
    _search.update(status == FCHBA_ADAPTER_OK);
    if (failure && _instances.size() == 0)
        _logger.error("FcHbaMRA returned status: %d", failure);
    for (size_t i = 0; i < _found.size(); ++i)
        if (i == found.size())
            found.push_back(_found[i]);
        else if (answersOf(_found[i]) > answersOf(found[i]))
            found[i] = _found[i];
    _found = std::move(found);
    bool const areKnown =
        std::ranges::all_of(_found, [](Record const& adapter) { return answersOf(adapter) == everything; });
    _ports.complete = areKnown && _search.isKnown();
    return areKnown && !failure;
}

bool ZMVFCHBAProvider::_cmpiManagedInstanceFactory()
{
    bool const isComplete = search();
    if (!_system)
        _system = &publish<ZMV_FCHBAComputerSystem>(_ports);
    if (!_collection && (!_found.empty() || !_search.isKnown()))
        publishCollection();
    if (auto const answers = answersOf(_found); std::exchange(_answers, answers) != answers) {
        _instances.remove(_ofAdapters);
        _ofAdapters = getInstancesPublishedBy([this] { publishAdapters(); });
    }
    publishPlaces();
    return isComplete;
}

void ZMVFCHBAProvider::publishCollection()
{
    _collection = &publish<ZMV_FCHBAGroupSystemSpecificCollection>(_ports, _found);
    publish<ZMV_FCHBAGroupHostedCollection>(ComputerSystem(), *_collection);
}

void ZMVFCHBAProvider::publishAdapters()
{
    _adapters.clear();
    _ports.clear();
    _withoutPlace.clear();
    publish<ZMV_FCHBAConcreteIdentity>(ComputerSystem(), *_system);
    std::string groupName;
    ZMV_FCHBALogicalPortGroup const* group = nullptr;
    int numberOnCard = 0;
    for (size_t i = 0; i < _found.size(); ++i) {
        bool const onSameCard = i > 0 && areOnOneCard(_found[i - 1], _found[i]);
        numberOnCard = onSameCard ? numberOnCard + 1 : 1;
        if (!isNamed(_found[i]))
            continue;
        auto const& adapter = _adapters.emplace_back(std::make_shared<FcAdapter>(_found[i], numberOnCard));
        auto const& controller = publishAdapter(adapter);
        if (!group || groupName != adapter->nodeWWN) {
            groupName = adapter->nodeWWN;
            group = &publish<ZMV_FCHBALogicalPortGroup>(adapter);
            publish<ZMV_FCHBAComputerSystemLogicalPortGroup>(*_system, *group);
        }
        for (size_t position = 0; position < adapter->record->ports.size(); ++position) {
            _ports.push_back(std::make_shared<FcPort>(adapter, position));
            if (!_ports.back()->wwn.empty())
                publishPort(_ports.back(), controller, *group);
        }
    }
}

ZMV_FCHBAPortController const& ZMVFCHBAProvider::publishAdapter(Adapter const& adapter)
{
    auto const& controller = publish<ZMV_FCHBAPortController>(adapter);
    publish<ZMV_FCHBAComputerSystemPortController>(*_system, controller);
    _withoutPlace.emplace_back(adapter, &controller);

    auto const& package = publish<ZMV_FCHBAPhysicalPackage>(adapter);
    publish<ZMV_FCHBAPhysicalPackagePortController>(controller, package);
    publish<ZMV_FCHBASystemPackaging>(*_system, package);
    publish<ZMV_FCHBAProductPhysicalComponent>(package, publish<ZMV_FCHBAProduct>(adapter));
    publish<ZMV_FCHBAPhysicalElementLocation>(package, publish<ZMV_FCHBALocation>(adapter));

    auto const& driver = publish<ZMV_FCHBASoftwareIdentityDrv>(adapter);
    publish<ZMV_FCHBASoftwareIdentityDrvPortController>(controller, driver);
    publish<ZMV_FCHBAComputerSystemSoftwareIdentityDrv>(driver, *_system);
    publish<ZMV_FCHBAPortControllerFirmwareIdentityFW>(controller, publish<ZMV_FCHBAFirmwareIdentityFW>(adapter));
    publish<ZMV_FCHBAPortControllerFirmwareIdentityBIOS>(controller, publish<ZMV_FCHBAFirmwareIdentityBIOS>(adapter));
    return controller;
}

void ZMVFCHBAProvider::publishPlaces()
{
    std::erase_if(_withoutPlace, [this](auto const& each) {
        auto const& [adapter, controller] = each;
        pcidev_t place;
        if (adapter->record->getPCIInfo(place) != 0)
            return false;
        publish<ZMV_FCHBAPortControllerPCIDevice>(PCIDevice{place}, *controller);
        return true;
    });
}

void ZMVFCHBAProvider::publishPort(std::shared_ptr<FcPort const> const& port, ZMV_FCHBAPortController const& controller,
                                   ZMV_FCHBALogicalPortGroup const& group)
{
    auto const& device = publish<ZMV_FCHBAFCPort>(port);
    publish<ZMV_FCHBAPortControllerFCPort>(controller, device);
    publish<ZMV_FCHBAComputerSystemFCPort>(*_system, device);
    publish<ZMV_FCHBAFCPortFCPortStatistics>(device, publish<ZMV_FCHBAFCPortStatistics>(port));
    publish<ZMV_FCHBAFCPortLogicalPortGroup>(group, device);
    publish<ZMV_FCHBAFCPortGroupSystemSpecific>(*_collection, device);

    auto const& scsiController = publish<ZMV_FCHBASCSIProtocolController>(port);
    publish<ZMV_FCHBAComputerSystemSCSIProtocolController>(*_system, scsiController);
    publish<ZMV_FCHBASCSIProtocolControllerFCPort>(scsiController, device);
    auto const& endpoint = publish<ZMV_FCHBASCSIProtocolEndpoint>(port);
    publish<ZMV_FCHBAFCPortSCSIProtocolEndpoint>(endpoint, device);
    publish<ZMV_FCHBASystemServiceAccessPoint>(*_system, endpoint);
}

uint32_t ZMVFCHBAProvider::_backgroundWorker(Pass& pass)
{
    publishPlaces();
    for (auto const& adapter : _adapters)
        adapter->refresh(_logger);
    if (_collection)
        pass.collection = _collection->getInstance();
    return 0;
}

} // namespace ZMV
