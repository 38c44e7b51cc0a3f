/*
 * Converts the memory model, unit by unit, to boards with sockets. The status of a board is
 * derived from its unit and sockets, and the status of a module from its last known state and the
 * memory mode. A socket for which addModuleData() sets no capacity is still listed, but only with
 * its location.
 */
#include "boards.h"

#include <algorithm>

namespace {

constexpr char const* thresholdExceeded = "Correctable error threshold for pre-failure warranty has been exceeded";

// Returns true if the socket contains a faulty module, but is empty according to the SMBIOS tables. Clients don't see
// this module, so only the status of its board can show the fault.
bool hasUnlistedFaultyModule(MemoryModel::Socket const& socket)
{
    return socket.hasFaultyModule() && socket.device.getMegabytes() == 0;
}

MemoryStatus makeBoardStatus(MemoryModel::Unit const& unit)
{
    // The order of the checks sets the priority: a fault outweighs an unknown state. A faulty
    // module that the SMBIOS tables list doesn't degrade the board by itself, because its own
    // status shows the fault.
    if (unit.degraded ||
        std::ranges::any_of(unit.sockets, [](auto const& entry) { return hasUnlistedFaultyModule(entry.second); }))
        return makeStatus("Memory board", 10, {{3, "Degraded"}, {5, thresholdExceeded}});
    if (std::ranges::any_of(unit.sockets, [](auto const& entry) { return entry.second.hasModuleInUnknownState(); }))
        return makeUnknownBoardStatus();
    return makeStatus("Memory board", 5, {{2, "OK"}});
}

MemoryStatus makeModuleStatus(MemoryModel::Socket const& socket, bool hasSpares)
{
    if (socket.hasFaultyModule())
        return makeStatus("Memory module", 10, {{3, "Degraded"}, {5, thresholdExceeded}});
    if (socket.hasModuleInUnknownState())
        return makeStatus("Memory module", 0, {{0, "Unknown"}});
    // From here on, the last known state is dereferenced, so it must exist. The redundant flag
    // counts only in online spare mode: there, a module that is both in use and redundant is
    // reported as not in use, while in other modes it is just OK.
    bool const isSpare = hasSpares && socket.module.lastKnown()->redundant;
    if (socket.module.lastKnown()->inUse && !isSpare)
        return makeStatus("Memory module", 5, {{2, "OK"}});
    return makeStatus("Memory module", 5, {{2, "OK"}, {15, "Memory present but not in use"}});
}

std::optional<unsigned char> getProcessorNumber(MemoryModel::Unit const& unit)
{
    constexpr uint8_t notSet = 0xFF;
    return unit.processor == 0 || unit.processor == notSet ? std::nullopt : std::optional(unit.processor);
}

MemoryModuleData makeSocket(MemoryModel::Socket const& socket, bool hasSpares)
{
    MemoryModuleData data;
    if (socket.hasModule())
        addModuleData(data, socket.device, &socket.address, &socket.attributes);
    if (data.capacity) {
        // Replaces the status OK that addModuleData() has set, so it must come after that call.
        data.status = makeModuleStatus(socket, hasSpares);
        data.bankLabel = socket.device.deviceLocator;
        data.rank = socket.device.rank;
        data.spd = socket.spd;
    }
    return data;
}

} // namespace

MemoryBoards makeBoardsFromModel(MemoryModel const& model)
{
    using enum ZMV::removalConditions;
    MemoryBoards boards;
    for (auto const& [number, unit] : model.units) {
        auto& board = boards.emplace_back(makeBoard(makeBoardSlotLocation(number), number == 0));
        board.data.processor = getProcessorNumber(unit);
        board.data.status = makeBoardStatus(unit);
        // If the state was never read, the lock and removal fields keep the values from
        // makeBoard().
        if (auto const& state = unit.state.lastKnown()) {
            board.data.locked = state->locked ? 2 : 3;
            board.data.removalConditions = state->removable ? whenOnOrOff : whenOff;
        }
        // Must follow the block above, because board 0 is the system board and its removal
        // conditions don't depend on the reported state.
        if (number == 0)
            board.data.removalConditions = notApplicable;
        board.data.availableMemory = unit.available;
        board.data.totalMemory = unit.total;
        for (auto const& [socketNumber, socket] : unit.sockets) {
            auto& data = board.sockets.emplace_back(
                makeSocket(socket, model.currentMode.lastKnown() == MemoryMode::onlineSpare));
            data.slotLocation = makeSocketLocation(number, socketNumber);
            // Empty sockets get no processor, even if their board belongs to one.
            if (data.capacity)
                data.processor = board.data.processor;
        }
    }
    return boards;
}
