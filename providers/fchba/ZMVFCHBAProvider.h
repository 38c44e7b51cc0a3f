#pragma once

#include "FcAdapter.h"
#include "Provider.h"

#include <utility>
#include <vector>

namespace ZMV {

class ZMV_FCHBAComputerSystem;
class ZMV_FCHBAGroupSystemSpecificCollection;
class ZMV_FCHBALogicalPortGroup;
class ZMV_FCHBAPortController;

// Publishes the Fibre Channel adapters that the server has when the provider starts. Adapters that are added or removed
// later are not detected. The provider raises no alerts, but each pass reads the status of the ports.
class ZMVFCHBAProvider final : public Provider {
public:
    explicit ZMVFCHBAProvider(Logger const& logger) : Provider(logger) {}

private:
    using Adapter = std::shared_ptr<FcAdapter const>;

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    // Searches for adapters and updates _foundAdapters. If this search can't read an adapter or some of its data, but
    // an earlier search could, keeps the earlier result. Returns true if all adapters and ports could be read.
    bool updateFoundAdapters();
    void publishCollection();
    void publishAdapters();
    ZMV_FCHBAPortController const& publishAdapter(Adapter const& adapter);
    // Publishes the missing associations between adapters and their PCI devices. Adapters whose PCI address can't be
    // read yet stay in _withoutPciAssociation.
    void publishPciAssociations();
    void publishPort(std::shared_ptr<FcPort const> const& port, ZMV_FCHBAPortController const& controller,
                     ZMV_FCHBALogicalPortGroup const& group);

    PolledOperation _search; // stores whether the library could list all adapters
    std::vector<std::shared_ptr<FcHbaAdapter>> _foundAdapters;
    ZMV_FCHBAComputerSystem const* _system = nullptr;
    // Published when an adapter has been found, or when the search for adapters has failed, because the server may have
    // adapters in this case. Null until then.
    ZMV_FCHBAGroupSystemSpecificCollection const* _collection = nullptr;

    // The members below describe the published adapters. If more data of an adapter can be read later, all adapters are
    // published again.
    CmpiManagedInstanceCollection::Members _adapterInstances;
    int _publishedDetailLevels = 0; // result of sumDetailLevels(_foundAdapters) when the adapters were published
    std::vector<Adapter> _adapters;
    FcPorts _ports;
    std::vector<std::pair<Adapter, ZMV_FCHBAPortController const*>> _withoutPciAssociation;
};

} // namespace ZMV
