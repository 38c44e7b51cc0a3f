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

// Publishes the server's memory. If a pass finds a change, it replaces all published instances.
class ZMVMemoryProvider final : public AlertingProvider {
public:
    ZMVMemoryProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~ZMVMemoryProvider() override;

private:
    // Pointers to published instances. They are used to publish associations and to raise alerts. A pointer is null if
    // there is no such instance.
    struct PublishedParts {
        ZMV_MemoryRedundancySet const* redundancySet = nullptr;
        ZMV_MemoryCollection const* collection = nullptr;
        ZMV_Memory const* memory = nullptr;
        std::vector<ZMV_MemoryBoard const*> boards;
        std::vector<ZMV_MemoryModule const*> modules;
    };

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    // Returns false if no memory or no board could be read, because every server has both.
    bool readHardware();
    void publishMemory();
    void publishBoard(MemoryMRAMemBoardSlotObject const& data);
    void publishModule(MemoryMRAMemModuleSlotObject const& data, int number, ZMV_MemoryBoard const& board);

    // Returns true if the memory has changed and could be read again. If it can't be read, the next pass tries again.
    bool readHardwareIfChanged();
    // Raises an alert for each board and module that has become degraded, and for a change of the redundancy. If this
    // happened while alerts were disabled, the first pass with alerts enabled raises the alert, unless the problem no
    // longer exists.
    void raiseAlerts(Pass& pass);

    // The data that the adapters have read.
    std::vector<MemoryMRARedundancySetObject> _redundancySets;
    PolledValue<MemoryMRAOsMemoryObject> _memory;
    PolledValue<std::vector<MemoryMRAMemBoardSlotObject>> _boards;

    PublishedParts _publishedParts;
    bool _hasUnreadChanges = false;
    std::set<std::string> _reportedIds;           // of the degraded boards and modules that have raised an alert
    unsigned short _reportedRedundancyStatus = 2; // in the last alert; initially 2, fully redundant
};

} // namespace ZMV
