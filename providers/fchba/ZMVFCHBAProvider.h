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

// Publishes the Fibre Channel adapters that the server has when the provider starts; what comes or goes later is not
// followed. It raises no alerts: a pass reads the ports and reports their status.
class ZMVFCHBAProvider final : public Provider {
public:
    ZMVFCHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger) : Provider(broker, logger) {}

private:
    using Adapter = std::shared_ptr<FcAdapter const>;

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    bool search();
    void publishCollection();
    void publishAdapters();
    ZMV_FCHBAPortController const& publishAdapter(Adapter const& adapter);
    void publishPlaces();
    void publishPort(std::shared_ptr<FcPort const> const& port, ZMV_FCHBAPortController const& controller,
                     ZMV_FCHBALogicalPortGroup const& group);

    PolledOperation _search; // succeeds when it comes to the last adapter
    std::vector<std::shared_ptr<FcHbaAdapter>> _found;
    ZMV_FCHBAComputerSystem const* _system = nullptr;
    ZMV_FCHBAGroupSystemSpecificCollection const* _collection = nullptr; // unless there is no adapter

    // What is published of the adapters, and how much they had answered then.
    CmpiManagedInstanceCollection::Members _ofAdapters;
    int _answers = 0;
    std::vector<Adapter> _adapters;
    FcPorts _ports;
    std::vector<std::pair<Adapter, ZMV_FCHBAPortController const*>> _withoutPlace; // no PCI address could be read yet
};

} // namespace ZMV
