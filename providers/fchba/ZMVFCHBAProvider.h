#pragma once

#include "FcAdapter.h"
#include "Provider.h"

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
    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    // Searches for adapters and updates _adapters. Returns false if the search has failed, or could not read all data
    // of an adapter.
    bool updateAdapters();
    // Adds the adapters that a new search has found to _adapters. If an adapter is already known, keeps it, unless the
    // new search has read more of its names. Adapters that are missing from the new list stay in _adapters, so that
    // their status becomes unknown.
    void mergeAdapters(std::vector<std::shared_ptr<FcAdapter>> const& found);
    void publishCollection();
    // Removes all instances of adapters and ports, and publishes them again. Called after each search, and when the PCI
    // address of an adapter could be read later.
    void republishAdapters();
    void publishAdapters();
    ZMV_FCHBAPortController const& publishAdapter(std::shared_ptr<FcAdapter const> const& adapter);
    void publishPort(std::shared_ptr<FcPort const> const& port, ZMV_FCHBAPortController const& controller,
                     ZMV_FCHBALogicalPortGroup const& group);

    PolledOperation _search;                           // stores whether the library could list all adapters
    std::vector<std::shared_ptr<FcAdapter>> _adapters; // includes adapters whose WWN is still unknown
    FcPorts _ports;
    ZMV_FCHBAComputerSystem const* _system = nullptr;
    // Published when an adapter has been found, or when the search for adapters has failed, because the server may have
    // adapters in this case. Null until then.
    ZMV_FCHBAGroupSystemSpecificCollection const* _collection = nullptr;
    CmpiManagedInstanceCollection::Members _adapterInstances; // the instances of adapters and ports
};

} // namespace ZMV
