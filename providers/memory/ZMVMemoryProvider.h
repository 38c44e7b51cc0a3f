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
    explicit ZMVMemoryProvider(Logger const& logger);
    ~ZMVMemoryProvider() override;

private:
    // Published instances that the provider needs again later, for associations and for alerts. A pointer is null if
    // the instance has not been published.
    struct PublishedParts {
        ZMV_MemoryRedundancySet const* redundancySet = nullptr;
        ZMV_MemoryCollection* collection = nullptr;
        ZMV_Memory const* memory = nullptr;
        std::vector<ZMV_MemoryBoard const*> boards;
        std::vector<ZMV_MemoryModule const*> modules;
    };

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;

    // Reads the data of the memory into _redundancySets, _memory and _boards. Returns true if both _memory and _boards
    // could be read. An empty list of boards is treated as a failure, because every server has memory.
    bool readHardware();
    // Replaces all published instances by new instances with the data that was read last.
    void publishMemory();
    // Publishes a memory board, the slot of the board, and the modules on the board.
    void publishBoard(MemoryMRAMemBoardSlotObject const& data);
    // Publishes a socket for a memory module and, unless the socket is empty, the module.
    void publishSocketAndModule(MemoryMRAMemModuleSlotObject const& data, int number, ZMV_MemoryBoard const& board);

    // Reads the data of the memory again if the memory has changed. Returns true if there is new data. If reading
    // fails, the next pass tries again.
    bool readHardwareIfChanged();
    // Raises an alert for each board and module that has become degraded, and for a change of the redundancy. Problems
    // that occur while alerts are disabled are reported by the first pass with alerts enabled, if they still exist.
    void raiseAlerts(Pass& pass);

    std::vector<MemoryMRARedundancySetObject> _redundancySets;
    PolledValue<MemoryMRAOsMemoryObject> _memory;
    PolledValue<std::vector<MemoryMRAMemBoardSlotObject>> _boards;

    PublishedParts _publishedParts;
    bool _hasUnreadChanges = false;
    std::set<std::string> _reportedIds; // the IDs of all degraded boards and modules for which an alert has been raised
    // The redundancy status that the last alert has reported. Before the first alert, it is 2 (fully redundant).
    unsigned short _reportedRedundancyStatus = 2;
};

} // namespace ZMV
