#include "ZMVFCHBAProvider.h"

#include "associations.h"

namespace ZMV {

namespace {

constexpr int unreadPort = 1;

} // namespace

ZMVFCHBAProvider::Adapters ZMVFCHBAProvider::discoverAdapters(int& failure)
{
    FcHbaMRA library(_logger);
    Adapters adapters;
    auto status = FCHBA_ADAPTER_OK;
    std::unique_ptr<FcHbaAdapter> record(library.getFirstData(status));
    while (true) {
        if (status != FCHBA_ADAPTER_OK)
            failure = status;
        if (!record)
            return adapters;
        for (auto& port : record->ports) {
            if (port.portWWNtoString().empty()) // it is what keys are made of
                failure = unreadPort;
        }
        auto* const previous = record.get();
        bool const onSameCard = !adapters.empty() && adapters.back()->serialNumber == record->getSerialNumber();
        int const number = onSameCard ? adapters.back()->number + 1 : 1;
        adapters.push_back(std::make_shared<FcAdapter>(std::move(record), number));
        record.reset(library.getNextData(previous, status));
    }
}

bool ZMVFCHBAProvider::_cmpiManagedInstanceFactory()
{
    int failure = 0;
    auto const adapters = discoverAdapters(failure);
    bool const firstTime = _instances.size() == 0;
    if (failure && firstTime)
        _logger.error("FcHbaMRA returned status: %d", failure);
    if (failure && adapters.empty() && _collection)
        return false; // this time the search itself failed: what is published stays

    _instances.clear();
    _collection = nullptr;
    _withoutPlace.clear();
    auto& system = publish<ZMV_FCHBAComputerSystem>();
    if (!adapters.empty())
        publishAdapters(adapters, system);
    publishPlaces();
    return failure == 0;
}

void ZMVFCHBAProvider::publishAdapters(Adapters const& adapters, ZMV_FCHBAComputerSystem& system)
{
    _collection = &publish<ZMV_FCHBAGroupSystemSpecificCollection>();
    publish<ZMV_FCHBAGroupHostedCollection>(ComputerSystem(), *_collection);
    publish<ZMV_FCHBAConcreteIdentity>(ComputerSystem(), system);

    FcPorts ports;
    std::string groupName;
    ZMV_FCHBALogicalPortGroup const* group = nullptr;
    for (auto const& adapter : adapters) {
        auto const& controller = publishAdapter(adapter, system);
        if (!group || groupName != adapter->nodeWWN) {
            groupName = adapter->nodeWWN;
            group = &publish<ZMV_FCHBALogicalPortGroup>(adapter);
            publish<ZMV_FCHBAComputerSystemLogicalPortGroup>(system, *group);
        }
        for (size_t position = 0; position < adapter->record->ports.size(); ++position) {
            ports.push_back(std::make_shared<FcPort>(adapter, position));
            publishPort(ports.back(), controller, *group, system);
        }
    }
    _collection->setFCPorts(ports);
    system.setFCPorts(ports);
}

ZMV_FCHBAPortController const& ZMVFCHBAProvider::publishAdapter(Adapter const& adapter,
                                                                ZMV_FCHBAComputerSystem const& system)
{
    auto const& controller = publish<ZMV_FCHBAPortController>(adapter);
    publish<ZMV_FCHBAComputerSystemPortController>(system, controller);
    _withoutPlace.emplace_back(adapter, &controller);

    auto const& package = publish<ZMV_FCHBAPhysicalPackage>(adapter);
    publish<ZMV_FCHBAPhysicalPackagePortController>(controller, package);
    publish<ZMV_FCHBASystemPackaging>(system, package);
    publish<ZMV_FCHBAProductPhysicalComponent>(package, publish<ZMV_FCHBAProduct>(adapter));
    publish<ZMV_FCHBAPhysicalElementLocation>(package, publish<ZMV_FCHBALocation>(adapter));

    auto const& driver = publish<ZMV_FCHBASoftwareIdentityDrv>(adapter);
    publish<ZMV_FCHBASoftwareIdentityDrvPortController>(controller, driver);
    publish<ZMV_FCHBAComputerSystemSoftwareIdentityDrv>(driver, system);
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
                                   ZMV_FCHBALogicalPortGroup const& group, ZMV_FCHBAComputerSystem const& system)
{
    auto const& device = publish<ZMV_FCHBAFCPort>(port);
    publish<ZMV_FCHBAPortControllerFCPort>(controller, device);
    publish<ZMV_FCHBAComputerSystemFCPort>(system, device);
    publish<ZMV_FCHBAFCPortFCPortStatistics>(device, publish<ZMV_FCHBAFCPortStatistics>(port));
    publish<ZMV_FCHBAFCPortLogicalPortGroup>(group, device);
    publish<ZMV_FCHBAFCPortGroupSystemSpecific>(*_collection, device);

    auto const& scsiController = publish<ZMV_FCHBASCSIProtocolController>(port);
    publish<ZMV_FCHBAComputerSystemSCSIProtocolController>(system, scsiController);
    publish<ZMV_FCHBASCSIProtocolControllerFCPort>(scsiController, device);
    auto const& endpoint = publish<ZMV_FCHBASCSIProtocolEndpoint>(port);
    publish<ZMV_FCHBAFCPortSCSIProtocolEndpoint>(endpoint, device);
    publish<ZMV_FCHBASystemServiceAccessPoint>(system, endpoint);
}

uint32_t ZMVFCHBAProvider::_backgroundWorker(CmpiCpp::CmpiContext const& context)
{
    publishPlaces();
    if (_collection)
        ZMVUtil::postStatus(_logger, context, _collection->getInstance());
    return 0;
}

} // namespace ZMV
