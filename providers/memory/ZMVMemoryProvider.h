#pragma once

#include "MemoryMRA.h"
#include "PolledValue.h"
#include "Provider.h"

#include <set>

namespace ZMV {

class ZMV_Memory;
class ZMV_MemoryBoard;
class ZMV_MemoryCollection;
class ZMV_MemoryModule;
class ZMV_MemoryRedundancySet;

// Publishes the server's memory anew whenever it has changed.
class ZMVMemoryProvider final : public AlertingProvider {
public:
    ZMVMemoryProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~ZMVMemoryProvider() override;

private:
    // What the pass needs of the instances.
    struct Parts {
        ZMV_MemoryRedundancySet const* set = nullptr;
        ZMV_MemoryCollection const* collection = nullptr;
        ZMV_Memory const* memory = nullptr;
        std::vector<ZMV_MemoryBoard const*> boards;
        std::vector<ZMV_MemoryModule const*> modules;
    };

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    bool readHardware();
    void publishMemory();
    void publishBoard(MemoryMRAMemBoardSlotObject const& data);
    void publishModule(MemoryMRAMemModuleSlotObject const& data, int number, ZMV_MemoryBoard const& board);

    bool readNews();
    void report(Pass& pass);

    // What the adapters tell.
    std::vector<MemoryMRARedundancySetObject> _sets;
    PolledValue<MemoryMRAOsMemoryObject> _memory;
    PolledValue<std::vector<MemoryMRAMemBoardSlotObject>> _boards;

    Parts _parts;
    bool _isOutdated = false;
    std::set<std::string> _reported;      // what is degraded and has raised its alert
    unsigned short _redundancyStatus = 2; // as reported last; at the start all is well
};

} // namespace ZMV
