#pragma once

#include "HostModel.h"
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

// Publishes the server's Ethernet adapters, their ports and their addresses. When ports come or go, or tell
// more than before, a pass publishes everything anew; when addresses come or go, these.
class ZMVEthernetPortProvider final : public AlertingProvider {
public:
    ZMVEthernetPortProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    // For an address asks the host first.
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;

private:
    void _queryObjectManager(CmpiCpp::CmpiContext const& context) override;
    void askForAddresses(CmpiCpp::CmpiContext const& context);

    using NetworkPorts = std::vector<std::shared_ptr<NetworkPort>>;

    bool _cmpiManagedInstanceFactory() override;
    void continueFrom(NetworkPorts const& before);
    void publishAdapter(std::shared_ptr<NetworkAdapter const> const& adapter);
    void publishPort(std::shared_ptr<NetworkPort> const& port, ZMV_EthernetPortController const& controller);
    void publishAddresses();
    void publishIpEndpoints(std::shared_ptr<NetworkPort> const& port, IpFamily family, size_t count, bool hasGateway);
    void publishCollection();

    uint32_t _backgroundWorker(Pass& pass) override;
    void updateHardware(Pass& pass);
    void republishAddresses();

    InclusionFilter _inclusion;
    PolledValue<std::vector<ethData_st>> _hostPorts;
    PolledValue<HostAddresses> _hostAddresses;
    std::unique_ptr<EthernetMRA> _ethMRA; // from the first request on
    bool _isOutdated = false;             // it has other records than those that are published
    NetworkPorts _networkPorts;
    std::vector<ZMV_EthernetPort*> _ports; // what is published of each
    CmpiManagedInstanceCollection::Members _addressInstances;
    ZMV_EthernetCollection* _collection = nullptr; // only when there is a port
    bool _policyChanged = false;                   // by a client, and not told yet
    struct {
        unsigned int adapter, port, lanEndpoint, ipEndpoint;
    } _lastNumbers = {};
};

} // namespace ZMV
