/*
 * Turns the records of EthernetMRA into CIM instances and keeps them current.
 * _cmpiManagedInstanceFactory() builds everything from adapters down to addresses, and each
 * background pass then decides in checkHardware() whether to rebuild all, replace only the
 * addresses, or just update the elements. The raw pointers in _portInstances and _collection refer
 * to published instances, so they are valid only until the next rebuild. The host's ports and
 * addresses arrive separately through queryObjectManager(), which stores them in global lists
 * under _mutex.
 */
#include "ZMVEthernetPortProvider.h"

#include "ZMVEVFilters.h"
#include "associations.h"
#include "ethernetAlerts.h"

#include <algorithm>
#include <utility>

using CmpiCpp::CmpiContext;

namespace ZMV {

ZMVEthernetPortProvider::ZMVEthernetPortProvider(Logger const& logger)
    : AlertingProvider(logger),
      _inclusion(logger, {.store = "ZMVEthernetPort",
                          .memberships = {"ZMV_EthernetMemberOfCollection"},
                          .readFlags = &ZMVEVFilters::getEthEVFilter,
                          .writeFlags = &ZMVEVFilters::setEthEVFilter})
{
}

void ZMVEthernetPortProvider::queryObjectManager(CmpiContext const& context)
{
    // This call takes _mutex itself, so it must come before the lock below.
    updateHostAddresses(context);
    auto ports = queryHostPorts(context, _logger);
    // The object manager has answered by now, so a slow query doesn't hold up other users of the
    // lock.
    std::lock_guard const lock(_mutex);
    if (_hostPorts.update(std::move(ports)))
        _logger.info("catch: CIM_EthernetPort Upcall failed");
    ::_ethdata = _hostPorts.lastKnown().value_or(std::vector<ethData_st>());
}

void ZMVEthernetPortProvider::updateHostAddresses(CmpiContext const& context)
{
    auto addresses = queryHostAddresses(context, _logger);
    std::lock_guard const lock(_mutex);
    if (_hostAddresses.update(std::move(addresses)))
        _logger.info("catch: VMware_KernelIPProtocolEndpoint Upcall failed");
    auto const known = _hostAddresses.lastKnown().value_or(HostAddresses());
    // The kernel is asked only if both lists are empty. With one IPv6 address and no IPv4 address,
    // the host's lists are used and _ipv4Addr becomes empty.
    if (known.ipv4.empty() && known.ipv6.empty()) {
        readIpAddressesFromKernel();
    } else {
        ::_ipv4Addr = known.ipv4;
        ::_ipv6Addr = known.ipv6;
    }
}

void ZMVEthernetPortProvider::getInstance(CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                          char const** properties, CmpiCpp::CmpiInstanceResult& result)
{
    // Requests for other classes don't pay for a query to the object manager. The lock is released
    // again before the base class handles the request.
    if (path.getClassName() == "ZMV_IPProtocolEndpoint")
        updateHostAddresses(context);
    Provider::getInstance(context, path, properties, result);
}

void ZMVEthernetPortProvider::modifyInstance(CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                                             CmpiCpp::CmpiInstance const& instance, char const** properties)
{
    auto const lock = lockForRequest(context);
    // The flag only records the change. The alert is raised by the next pass that has indications
    // enabled.
    if (_inclusion.modifyInstance(_instances, path, instance, properties))
        _policyChanged = true;
}

bool ZMVEthernetPortProvider::_cmpiManagedInstanceFactory()
{
    // The EthernetMRA object is created once and survives later rebuilds, which read their records
    // from it.
    if (!_ethMRA)
        _ethMRA.reset(ethernetMRAFactory(_logger));
    // Moves the old ports aside before the reset, because restorePassState() needs them at the
    // end. The shared pointers keep them alive after their instances are gone.
    auto const previousPorts = std::exchange(_networkPorts, {});
    _instances.clear();
    // These pointers refer to instances that have just been cleared, so they must not outlive this
    // step.
    _portInstances.clear();
    _collection = nullptr;
    _lastNumbers = {};
    for (auto const& record : readAllRecords(*_ethMRA, _logger))
        publishAdapter(std::make_shared<NetworkAdapter>(NetworkAdapter{++_lastNumbers.adapter, record}));
    // The collection needs the complete list of ports, so it follows the last adapter.
    if (!_portInstances.empty())
        publishCollection();
    // Remembers which instances belong to the addresses, so that republishAddresses() can remove
    // these and leave the others in place.
    _addressInstances = getInstancesPublishedBy([this] { publishAddresses(); });
    restorePassState(previousPorts);
    _hasUnpublishedRecords = false;
    return true;
}

void ZMVEthernetPortProvider::restorePassState(NetworkPorts const& previousPorts)
{
    auto const isSame = [](auto const& port, auto const& other) { return port->record.isSamePort(other->record); };
    // Compares by position, so ports A, B followed by B, A count as a change too. The loop below
    // doesn't depend on the order and still restores both.
    if (!std::ranges::equal(_networkPorts, previousPorts, isSame))
        _policyChanged = false;
    // A port without a predecessor keeps the lastPass that it got from its own record.
    for (auto const& port : _networkPorts)
        for (auto const& previousPort : previousPorts)
            if (isSame(port, previousPort))
                port->lastPass = previousPort->lastPass;
}

void ZMVEthernetPortProvider::publishAdapter(std::shared_ptr<NetworkAdapter const> const& adapter)
{
    auto const& controller = publish<ZMV_EthernetPortController>(adapter);
    publish<ZMV_EthernetElementFirmwareIdentity>(controller,
                                                 publish<ZMV_EthernetPortControllerFirmwareIdentity>(adapter));
    publish<ZMV_EthernetElementSoftwareIdentity>(controller,
                                                 publish<ZMV_EthernetPortControllerSoftwareIdentity>(adapter));
    auto const& location = publish<ZMV_EthernetControllerLocation>(adapter);
    auto const& package = publish<ZMV_EthernetPortControllerPhysicalPackage>(adapter);
    publish<ZMV_EthernetControllerPhysicalPackageEthernetControllerLocation>(package, location);
    publish<ZMV_EthernetControllerPhysicalPackageEthernetController>(package, controller);
    for (auto const& record : adapter->record.ports)
        publishPort(std::make_shared<NetworkPort>(NetworkPort{++_lastNumbers.port, adapter, record}), controller);
}

void ZMVEthernetPortProvider::publishPort(std::shared_ptr<NetworkPort> const& port,
                                          ZMV_EthernetPortController const& controller)
{
    if (auto const pciAddress = getValue(port->record, &EthernetPort::getPortPciInfo))
        publish<ZMV_EthernetPortControllerPCIDevice>(controller, PCIDevice{*pciAddress});
    auto& device = publish<ZMV_EthernetPort>(port);
    // Both lists grow together here, so an index refers to the same port in each.
    _portInstances.push_back(&device);
    _networkPorts.push_back(port);
    publish<ZMV_EthernetPortControllerEthernetPort>(controller, device);
    // The endpoint takes the running number, not i: if the first port has one address and the
    // second has two, the second port's endpoints are 2 and 3.
    for (size_t i = 0; i < port->record.networkAddresses.size(); ++i) {
        auto const& endpoint = publish<ZMV_EthernetLANEndpoint>(++_lastNumbers.lanEndpoint, port);
        publish<ZMV_EthernetLANHostedAccessPoint>(ComputerSystem(), endpoint);
        publish<ZMV_EthernetPortToLANEndpoint>(device, endpoint);
    }
    publish<ZMV_EthernetDevice>(ComputerSystem(), device);
    if (port->record.stats.valid)
        publish<ZMV_EthernetPortStatisticalData>(device, publish<ZMV_EthernetStatistics>(port));
}

void ZMVEthernetPortProvider::publishAddresses()
{
    // republishAddresses() gets here without a full rebuild. Without this reset, endpoints 1 to 3
    // would come back as 4 to 6.
    _lastNumbers.ipEndpoint = 0;
    for (auto const& port : _networkPorts) {
        // Such a port publishes no gateway either, even if its record has one.
        if (port->record.networkAddresses.empty())
            continue;
        auto const route = getValue(port->record, &EthernetPort::getDefaultGateway);
        auto const hasGateway = [&](char const* family) { return route && route->family == family; };
        publishIpEndpoints(port, IpFamily::ipv4, port->record.getIPv4Addresses().size(), hasGateway("ipv4"));
        publishIpEndpoints(port, IpFamily::ipv6, port->record.getIPv6Addresses().size(), hasGateway("ipv6"));
    }
}

// Publishes the IPv4 or the IPv6 addresses of a port. If hasGateway is true, also publishes the default gateway of
// these addresses. A port has at most one default gateway, either for IPv4 or for IPv6.
void ZMVEthernetPortProvider::publishIpEndpoints(std::shared_ptr<NetworkPort> const& port, IpFamily family,
                                                 size_t count, bool hasGateway)
{
    ZMV_EthernetRemoteServiceAccessPoint const* gateway = nullptr;
    if (hasGateway) {
        gateway = &publish<ZMV_EthernetRemoteServiceAccessPoint>(port);
        publish<ZMV_EthernetRemoteServiceHostedAccessPoint>(ComputerSystem(), *gateway);
    }
    // The position counts within one family of one port, the number across all ports. If the first
    // port has two IPv4 addresses and one IPv6 address, the positions are 0, 1, 0 and the numbers
    // 1, 2, 3.
    for (size_t position = 0; position < count; ++position) {
        auto const& endpoint = publish<ZMV_IPProtocolEndpoint>(++_lastNumbers.ipEndpoint, family, position, port);
        publish<ZMV_EthIPHostedAccessPoint>(ComputerSystem(), endpoint);
        if (gateway)
            publish<ZMV_EthernetRemoteAccessAvailableToIPEndpoint>(*gateway, endpoint);
    }
}

void ZMVEthernetPortProvider::publishCollection()
{
    _collection = &publish<ZMV_EthernetCollection>(_portInstances);
    publish<ZMV_EthernetGroupHostedCollection>(*_collection, ComputerSystem());
    for (auto const* const port : _portInstances)
        publish<ZMV_EthernetMemberOfCollection>(*port, *_collection);
    // Comes last because _inclusion is set up to work with the memberships published above.
    _inclusion.restoreChoices(_instances);
}

uint32_t ZMVEthernetPortProvider::_backgroundWorker(Pass& pass)
{
    // The order of the conditions matters: the flag is cleared only if the alert can be raised, so
    // a change made while indications are disabled is reported later. The check comes before
    // checkHardware(), where a rebuild may clear the flag.
    if (_collection && pass.indicationsEnabled && std::exchange(_policyChanged, false))
        pass.raise({.alertClass = ethernetIndication,
                    .event = inclusionChanged,
                    .usesOtherCategory = true,
                    .element = _collection->getPath().str()});
    checkHardware(pass);
    if (_instances.size() == 0)
        return 1; // The server has no Ethernet adapter. The executive records this pass as failed.
    raiseHeartbeat(pass, ethernetIndication);
    // checkHardware() may have replaced the collection, so the pointer is read again here and the
    // instance reflects the updated ports.
    if (_collection)
        pass.collection = _collection->getInstance();
    return 0;
}

void ZMVEthernetPortProvider::checkHardware(Pass& pass)
{
    // The flag is only cleared at the end of a successful rebuild. If a rebuild throws, it stays
    // set and the next pass tries again, even if forceReload() then returns false.
    _hasUnpublishedRecords |= _ethMRA->forceReload();
    _ethMRA->updateAll();
    // The rebuild resets the member, but the decisions below still need its value.
    bool const hasNewRecords = _hasUnpublishedRecords;
    if (hasNewRecords)
        _cmpiManagedInstanceFactory();
    _inclusion.retryFailedReads(_instances);
    // ethEventDetected() compares ports by their positions in the list. It may miss a new status if the list has
    // changed, so update all ports in this case.
    if (hasNewRecords || _ethMRA->ethEventDetected())
        updateElements(pass);
    // A full rebuild has already published the addresses, so they are replaced separately only if
    // there was none.
    if (!hasNewRecords && _ethMRA->haveAddressesChanged())
        republishAddresses();
}

void ZMVEthernetPortProvider::republishAddresses()
{
    _instances.remove(std::exchange(_addressInstances, {}));
    // publishAddresses() reads the record that each NetworkPort holds, so the records must be
    // refreshed first or the old addresses would be published again.
    for (auto const& port : _networkPorts)
        port->record.refresh();
    _addressInstances = getInstancesPublishedBy([this] { publishAddresses(); });
}

} // namespace ZMV
