#include "ZMVFCHBAProvider.h"

#include "MRAProtocol.h"
#include "associations.h"

#include <algorithm>

namespace ZMV {

namespace {

// Returns how many world wide names (WWN) of an adapter and its ports are known. Returns 0 if the WWN of the adapter is
// unknown, because without it, the ports can't be published either.
size_t countKnownNames(FcAdapter const& adapter)
{
    if (adapter.nodeWWN.empty())
        return 0;
    return 1 + std::ranges::count_if(adapter.portNames, [](auto const& name) { return !name.empty(); });
}

// Returns true if two adapters are on the same card, which means that they have the same serial number. If the WWN of
// one of the adapters is unknown, compares their PCI addresses instead, without the number of the PCI function.
bool areOnSameCard(FcAdapter const& a, FcAdapter const& b)
{
    if (!a.nodeWWN.empty() && !b.nodeWWN.empty())
        return a.serialNumber == b.serialNumber;
    return a.pciAddress && b.pciAddress && a.pciAddress->segment == b.pciAddress->segment &&
           a.pciAddress->bus == b.pciAddress->bus && a.pciAddress->device == b.pciAddress->device;
}

} // namespace

bool ZMVFCHBAProvider::updateAdapters()
{
    FcHbaMRA library(_logger);
    std::vector<std::shared_ptr<FcAdapter>> found;
    int failure = 0;
    auto status = FCHBA_ADAPTER_OK;
    for (std::shared_ptr<FcHbaAdapter> next(library.getFirstData(status));;
         next.reset(library.getNextData(next.get(), status))) {
        // At the end of the list, the library of a real server may return MRA_NO_MORE_DATA, like all other adapter
        // libraries.
        if (!next && static_cast<int>(status) == MRA_NO_MORE_DATA)
            status = FCHBA_ADAPTER_OK;
        if (status != FCHBA_ADAPTER_OK)
            failure = status;
        if (!next)
            break;
        found.push_back(std::make_shared<FcAdapter>(next));
    }
    _search.update(status == FCHBA_ADAPTER_OK);
    // While adapters can't be read, each pass searches again. Only the first search logs the failure. It is followed by
    // the first publication, after which _instances is no longer empty.
    if (failure && _instances.size() == 0)
        _logger.error("FcHbaMRA returned status: %d", failure);
    mergeAdapters(found);
    return !failure;
}

void ZMVFCHBAProvider::mergeAdapters(std::vector<std::shared_ptr<FcAdapter>> const& found)
{
    auto next = _adapters.begin(); // the position after the adapter that was merged last
    for (auto const& adapter : found) {
        auto const& address = adapter->pciAddress;
        auto known =
            std::ranges::find_if(_adapters, [&](auto const& other) { return address && other->pciAddress == address; });
        // If one of the PCI addresses could not be read, assume that both lists have the same order.
        if (known == _adapters.end() && next != _adapters.end() && !(address && (*next)->pciAddress))
            known = next;
        if (known == _adapters.end())
            known = _adapters.insert(next, adapter);
        else if (countKnownNames(*adapter) > countKnownNames(**known))
            *known = adapter;
        next = known + 1;
    }
}

bool ZMVFCHBAProvider::_cmpiManagedInstanceFactory()
{
    bool const hasSucceeded = updateAdapters();
    if (!_system)
        _system = &publish<ZMV_FCHBAComputerSystem>(_ports);
    if (!_collection && (!_adapters.empty() || !_search.isKnown()))
        publishCollection();
    republishAdapters();
    return hasSucceeded && _ports.isComplete;
}

void ZMVFCHBAProvider::publishCollection()
{
    _collection = &publish<ZMV_FCHBAGroupSystemSpecificCollection>(_ports, _adapters);
    publish<ZMV_FCHBAGroupHostedCollection>(ComputerSystem(), *_collection);
}

void ZMVFCHBAProvider::republishAdapters()
{
    _instances.remove(_adapterInstances);
    _adapterInstances = getInstancesPublishedBy([this] { publishAdapters(); });
}

void ZMVFCHBAProvider::publishAdapters()
{
    _ports.clear();
    _ports.isComplete = _search.isKnown();
    if (!_adapters.empty())
        publish<ZMV_FCHBAConcreteIdentity>(ComputerSystem(), *_system);
    std::string groupName;
    ZMV_FCHBALogicalPortGroup const* group = nullptr;
    for (size_t i = 0; i < _adapters.size(); ++i) {
        auto const& adapter = _adapters[i];
        bool const onSameCard = i > 0 && areOnSameCard(*_adapters[i - 1], *adapter);
        adapter->number = onSameCard ? _adapters[i - 1]->number + 1 : 1;
        // Adapters and ports without a WWN are not published, because the WWN is part of their CIM keys.
        if (adapter->nodeWWN.empty()) {
            _ports.isComplete = false;
            continue;
        }
        auto const& controller = publishAdapter(adapter);
        if (!group || groupName != adapter->nodeWWN) {
            groupName = adapter->nodeWWN;
            group = &publish<ZMV_FCHBALogicalPortGroup>(adapter);
            publish<ZMV_FCHBAComputerSystemLogicalPortGroup>(*_system, *group);
        }
        for (size_t position = 0; position < adapter->record->ports.size(); ++position) {
            auto const& port = _ports.emplace_back(std::make_shared<FcPort>(adapter, position));
            if (port->wwn.empty())
                _ports.isComplete = false;
            else
                publishPort(port, controller, *group);
        }
    }
}

ZMV_FCHBAPortController const& ZMVFCHBAProvider::publishAdapter(std::shared_ptr<FcAdapter const> const& adapter)
{
    auto const& controller = publish<ZMV_FCHBAPortController>(adapter);
    publish<ZMV_FCHBAComputerSystemPortController>(*_system, controller);
    if (adapter->pciAddress)
        publish<ZMV_FCHBAPortControllerPCIDevice>(PCIDevice{*adapter->pciAddress}, controller);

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
    bool hasNewPciAddress = false;
    for (auto const& adapter : _adapters) {
        hasNewPciAddress |= adapter->readMissingPciAddress();
        if (!adapter->nodeWWN.empty())
            adapter->updatePorts(_logger);
    }
    if (hasNewPciAddress)
        republishAdapters();
    if (_collection)
        pass.collection = _collection->getInstance();
    return 0;
}

} // namespace ZMV
