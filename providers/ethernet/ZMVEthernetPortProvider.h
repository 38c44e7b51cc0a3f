#pragma once

#include "HostNetwork.h"
#include "InclusionFilter.h"
#include "NetworkPort.h"
#include "PolledValue.h"
#include "Provider.h"
#include "ZMV_EthernetPort.h"
#include "ZMV_IPProtocolEndpoint.h"

#include <memory>
#include <vector>

namespace ZMV {

class ZMV_EthernetCollection;
class ZMV_EthernetPortController;

// Publishes the server's Ethernet adapters, their ports and their addresses. A pass publishes everything again if ports
// have been added or removed, or if missing data of a port has become available. If only IP addresses or gateways have
// been added or removed, a pass only publishes the IP addresses and gateways again.
class ZMVEthernetPortProvider final : public AlertingProvider {
public:
    explicit ZMVEthernetPortProvider(Logger const& logger);

    // Reads the host's IP addresses again before it returns an instance of ZMV_IPProtocolEndpoint.
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    // Lets clients choose which ports are included in alerts and in the status of the collection.
    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;

private:
    void queryObjectManager(CmpiCpp::CmpiContext const& context) override;
    // Reads the IP addresses from the object manager, or from the kernel if the object manager has none.
    void updateHostAddresses(CmpiCpp::CmpiContext const& context);

    using NetworkPorts = std::vector<std::shared_ptr<NetworkPort>>;

    bool _cmpiManagedInstanceFactory() override;
    // When the ports have been published again, _networkPorts contains a new object for each port. This function copies
    // NetworkPort::lastPass from the previous object of the same port.
    //
    // If ports have been added or removed, also sets _policyChanged to false. The next pass then raises no alert if a
    // client has included or excluded a port before.
    void restorePassState(NetworkPorts const& previousPorts);
    void publishAdapter(std::shared_ptr<NetworkAdapter const> const& adapter);
    void publishPort(std::shared_ptr<NetworkPort> const& port, ZMV_EthernetPortController const& controller);
    // Publishes the IP addresses and the gateways of all ports.
    void publishAddresses();
    void publishIpEndpoints(std::shared_ptr<NetworkPort> const& port, IpFamily family, size_t count, bool hasGateway);
    void publishCollection();

    uint32_t _backgroundWorker(Pass& pass) override;
    // Reads the state of all ports, publishes changes, and raises alerts for ports whose status has changed.
    void checkHardware(Pass& pass);
    void republishAddresses();

    InclusionFilter _inclusion;
    PolledValue<std::vector<ethData_st>> _hostPorts;
    PolledValue<HostAddresses> _hostAddresses;
    std::unique_ptr<EthernetMRA> _ethMRA; // null until the first request or pass
    bool _hasUnpublishedRecords = false;
    NetworkPorts _networkPorts;
    std::vector<ZMV_EthernetPort*> _portInstances; // in the order of _networkPorts
    CmpiManagedInstanceCollection::Members _addressInstances;
    ZMV_EthernetCollection* _collection = nullptr; // null if there are no ports
    // True if a client has included or excluded a port, and no alert has reported this change yet.
    bool _policyChanged = false;
    // The adapters, ports and endpoints are numbered. These are the last numbers that have been assigned.
    struct {
        unsigned int adapter, port, lanEndpoint, ipEndpoint;
    } _lastNumbers = {};
};

} // namespace ZMV
