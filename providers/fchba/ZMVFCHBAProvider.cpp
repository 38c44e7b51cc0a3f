#include "ZMVFCHBAProvider.h"

#include "MRAProtocol.h"
#include "associations.h"

#include <algorithm>
#include <numeric>

namespace ZMV {

namespace {

using AdapterRecord = std::shared_ptr<FcHbaAdapter>;

// Returns true if the world wide name (WWN) of an adapter or a port is known. Adapters and ports without a WWN are not
// published, because the WWN is part of their CIM keys.
bool hasWwn(AdapterRecord const& adapter)
{
    return !adapter->nodeWWNtoString().empty();
}
bool hasWwn(FcHbaPort& port)
{
    return !port.portWWNtoString().empty();
}

constexpr int allDetails = 3;
// Returns how much data of an adapter could be read:
// - 1: The adapter exists, but its WWN is unknown.
// - 2: The WWN of the adapter is known, but the WWN of a port is unknown.
// - 3 (allDetails): The WWNs of the adapter and of all its ports are known.
int getDetailLevel(AdapterRecord const& adapter)
{
    bool const hasAllPortWwns = std::ranges::all_of(adapter->ports, [](auto& port) { return hasWwn(port); });
    return !hasWwn(adapter) ? 1 : !hasAllPortWwns ? 2 : allDetails;
}

int sumDetailLevels(std::vector<AdapterRecord> const& adapters)
{
    return std::accumulate(adapters.begin(), adapters.end(), 0,
                           [](int sum, AdapterRecord const& adapter) { return sum + getDetailLevel(adapter); });
}

// Returns true if two adapters are on the same card, which means that they have the same serial number. If the WWN of
// one of the adapters is unknown, compares their PCI addresses instead, without the number of the PCI function.
bool areOnSameCard(AdapterRecord const& a, AdapterRecord const& b)
{
    if (hasWwn(a) && hasWwn(b))
        return a->getSerialNumber() == b->getSerialNumber();
    pcidev_t addressA, addressB;
    return a->getPCIInfo(addressA) == 0 && b->getPCIInfo(addressB) == 0 && addressA.segment == addressB.segment &&
           addressA.bus == addressB.bus && addressA.device == addressB.device;
}

} // namespace

bool ZMVFCHBAProvider::updateFoundAdapters()
{
    FcHbaMRA library(_logger);
    std::vector<AdapterRecord> adapters;
    int failure = 0;
    auto status = FCHBA_ADAPTER_OK;
    for (AdapterRecord next(library.getFirstData(status));; next.reset(library.getNextData(next.get(), status))) {
        // At the end of the list, the library of a real server may return MRA_NO_MORE_DATA, like all other adapter
        // libraries.
        if (!next && static_cast<int>(status) == MRA_NO_MORE_DATA)
            status = FCHBA_ADAPTER_OK;
        if (status != FCHBA_ADAPTER_OK)
            failure = status;
        if (!next)
            break;
        adapters.push_back(next);
    }
    _search.update(status == FCHBA_ADAPTER_OK);
    // While adapters can't be read, each pass searches again. Only the first search logs the failure. It is followed by
    // the first publication, after which _instances is no longer empty.
    if (failure && _instances.size() == 0)
        _logger.error("FcHbaMRA returned status: %d", failure);
    // If an earlier search has found more adapters, or has read more data of an adapter, keep its result.
    for (size_t i = 0; i < _foundAdapters.size(); ++i)
        if (i == adapters.size())
            adapters.push_back(_foundAdapters[i]);
        else if (getDetailLevel(_foundAdapters[i]) > getDetailLevel(adapters[i]))
            adapters[i] = _foundAdapters[i];
    _foundAdapters = std::move(adapters);
    bool const isAllRead = std::ranges::all_of(
        _foundAdapters, [](AdapterRecord const& adapter) { return getDetailLevel(adapter) == allDetails; });
    _ports.isComplete = isAllRead && _search.isKnown();
    return isAllRead && !failure;
}

bool ZMVFCHBAProvider::_cmpiManagedInstanceFactory()
{
    bool const isComplete = updateFoundAdapters();
    if (!_system)
        _system = &publish<ZMV_FCHBAComputerSystem>(_ports);
    if (!_collection && (!_foundAdapters.empty() || !_search.isKnown()))
        publishCollection();
    if (auto const levels = sumDetailLevels(_foundAdapters); std::exchange(_publishedDetailLevels, levels) != levels) {
        _instances.remove(_adapterInstances);
        _adapterInstances = getInstancesPublishedBy([this] { publishAdapters(); });
    }
    publishPciAssociations();
    return isComplete;
}

void ZMVFCHBAProvider::publishCollection()
{
    _collection = &publish<ZMV_FCHBAGroupSystemSpecificCollection>(_ports, _foundAdapters);
    publish<ZMV_FCHBAGroupHostedCollection>(ComputerSystem(), *_collection);
}

void ZMVFCHBAProvider::publishAdapters()
{
    _adapters.clear();
    _ports.clear();
    _withoutPciAssociation.clear();
    publish<ZMV_FCHBAConcreteIdentity>(ComputerSystem(), *_system);
    std::string groupName;
    ZMV_FCHBALogicalPortGroup const* group = nullptr;
    int numberOnCard = 0;
    for (size_t i = 0; i < _foundAdapters.size(); ++i) {
        bool const onSameCard = i > 0 && areOnSameCard(_foundAdapters[i - 1], _foundAdapters[i]);
        numberOnCard = onSameCard ? numberOnCard + 1 : 1;
        if (!hasWwn(_foundAdapters[i]))
            continue;
        auto const& adapter = _adapters.emplace_back(std::make_shared<FcAdapter>(_foundAdapters[i], numberOnCard));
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
    _withoutPciAssociation.emplace_back(adapter, &controller);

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

void ZMVFCHBAProvider::publishPciAssociations()
{
    std::erase_if(_withoutPciAssociation, [this](auto const& entry) {
        auto const& [adapter, controller] = entry;
        pcidev_t address;
        if (adapter->record->getPCIInfo(address) != 0)
            return false;
        publish<ZMV_FCHBAPortControllerPCIDevice>(PCIDevice{address}, *controller);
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
    publishPciAssociations();
    for (auto const& adapter : _adapters)
        adapter->updatePorts(_logger);
    if (_collection)
        pass.collection = _collection->getInstance();
    return 0;
}

} // namespace ZMV
