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
// followed. It raises no alerts: a pass reports the ports' status as clients have seen it last.
class ZMVFCHBAProvider final : public Provider {
public:
    ZMVFCHBAProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger) : Provider(broker, logger) {}

private:
    using Adapter = std::shared_ptr<FcAdapter const>;

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    bool search();
    void publishAdapters(ZMV_FCHBAComputerSystem& system);
    ZMV_FCHBAPortController const& publishAdapter(Adapter const& adapter, ZMV_FCHBAComputerSystem const& system);
    void publishPlaces();
    void publishPort(std::shared_ptr<FcPort const> const& port, ZMV_FCHBAPortController const& controller,
                     ZMV_FCHBALogicalPortGroup const& group, ZMV_FCHBAComputerSystem const& system);

    std::vector<std::shared_ptr<FcHbaAdapter>> _found; // in the order of the search
    std::vector<Adapter> _adapters;
    ZMV_FCHBAGroupSystemSpecificCollection* _collection = nullptr;                 // only when there is an adapter
    std::vector<std::pair<Adapter, ZMV_FCHBAPortController const*>> _withoutPlace; // no PCI address could be read yet
};

} // namespace ZMV
