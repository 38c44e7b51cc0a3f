#include "modelling.h"

#include <algorithm>

namespace {

using Layout = MemoryModel::Layout;
using Redundancy = MemoryModel::Redundancy;

constexpr Redundancy intactMirror = {MemoryMode::mirrored, true};

// Returns the redundancy that a status of the ROM stands for. Returns std::nullopt if the status isn't expected in this
// mode. In this case, the caller keeps the previous redundancy.
std::optional<Redundancy> decodeRedundancy(uint32_t status, MemoryMode mode, bool hasFailedOver)
{
    using enum MemoryMode;
    if (status == 0)
        return Redundancy{mode == lockstep ? lockstep : advancedEcc, true};
    if (status == 1 && (mode == onlineSpare || mode == mirrored))
        return Redundancy{mode, true};
    if ((status == 2 || status == 3) && mode != none && mode != mode6)
        return Redundancy{mode, mode == mirrored && !hasFailedOver};
    return std::nullopt;
}

// Marks a processor as degraded if one of its modules is faulty. If the memory is mirrored, also updates its
// redundancy. Don't call this for boards: their state is changed by memory events.
void updateStateOfProcessor(MemoryModel::Unit& processor, MemoryModel& model)
{
    auto const isFaulty = [](auto const& socket) { return socket.second.hasFaultyModule(); };
    auto const hasFailed = [&](auto const& socket) {
        return isFaulty(socket) && socket.second.module.lastKnown()->failed;
    };
    if (std::ranges::none_of(processor.sockets, isFaulty))
        return;
    processor.degraded = true;
    if (model.currentMode.lastKnown() != MemoryMode::mirrored)
        return;
    if (model.redundancyStatus.lastKnown() == 2U && std::ranges::any_of(processor.sockets, hasFailed))
        model.redundancy = {MemoryMode::mirrored, false};
    model.hasFailedOver |= model.redundancy && *model.redundancy != intactMirror;
}

// Returns how much of a module's size the server can use, in MB. Until the ROM has reported the module, assumes that
// the server uses it completely.
uint32_t getAvailableSize(MemoryModel::Socket const& socket)
{
    auto const size = socket.device.getMegabytes();
    auto const& module = socket.module.lastKnown();
    if (!module)
        return size;
    return !module->inUse ? 0 : module->redundant ? size / 2 : size;
}

void updateSizes(MemoryModel::Unit& unit, bool hasSpares)
{
    bool const isUnitInUse = !unit.state.lastKnown() || unit.state.lastKnown()->inUse;
    unit.total = unit.available = 0;
    for (auto& [number, socket] : unit.sockets) {
        bool const isIncluded = isUnitInUse && socket.hasModule();
        auto const available = isIncluded ? getAvailableSize(socket) : 0;
        // If there are spares, set the available size only once. When a module fails, a spare replaces it, and the
        // available size stays the same.
        if (socket.module.lastKnown() && !(hasSpares && socket.available))
            socket.available = available;
        unit.total += isIncluded ? socket.device.getMegabytes() : 0;
        unit.available += socket.available.value_or(available);
    }
}

// Reads all values that could not be read before. If the state of the memory may have changed, also reads the values
// that describe this state. Returns whether any value has changed.
bool readFromRom(MemoryModel& model, RomServices& rom, bool mayHaveChanged, Logger const& logger)
{
    bool hasChanged = false;
    bool hasFailed = false;
    auto const update = [&](bool isDue, auto& value, auto readFunction, auto... arguments) {
        if (!isDue && !value.needsRetry())
            return;
        auto const previous = value.current();
        hasFailed |= value.update((rom.*readFunction)(arguments...));
        hasChanged |= value.current() != previous;
    };
    update(false, model.capabilities, &RomServices::readCapabilities);
    update(false, model.configuredMode, &RomServices::readConfiguredMode);
    update(false, model.currentMode, &RomServices::readCurrentMode);
    update(mayHaveChanged, model.redundancyStatus, &RomServices::readRedundancyStatus);
    for (auto& [number, unit] : model.units) {
        if (model.layout == Layout::boards && model.units.size() > 1)
            update(mayHaveChanged, unit.state, &RomServices::readBoardState, number);
        for (auto& [socketNumber, socket] : unit.sockets)
            update(mayHaveChanged, socket.module, &RomServices::readModule, model.layout,
                   getRomUnitNumber(model, number), socketNumber);
    }
    if (hasFailed)
        logger.warn("the ROM doesn't tell all of the memory's state");
    return hasChanged;
}

} // namespace

uint8_t getRomUnitNumber(MemoryModel const& model, uint8_t unit)
{
    return model.layout == Layout::processorsWithConsecutiveSockets ? 0 : unit;
}

bool updateFromRom(MemoryModel& model, RomServices& rom, PolledValue<bool> const& events, Logger const& logger)
{
    bool const hasEvents = !events.needsRetry() && *events.lastKnown();
    bool const hasChanged = readFromRom(model, rom, hasEvents || events.needsRetry(), logger);

    // Whether a mirror of boards has taken over is only known from an event. If events can't be read, assume that an
    // impaired mirror has taken over.
    bool const areBoards = model.layout == Layout::boards;
    bool const hasFailedOver = model.hasFailedOver || (areBoards && !events.current());
    auto const previous = model.redundancy;
    auto const& mode = model.currentMode.lastKnown();
    if (mode && !model.redundancyStatus.needsRetry())
        model.redundancy = decodeRedundancy(*model.redundancyStatus.lastKnown(), *mode, hasFailedOver)
                               .value_or(previous.value_or(Redundancy{MemoryMode::advancedEcc, false}));
    for (auto& [number, unit] : model.units) {
        if (!areBoards && (hasEvents || hasChanged))
            updateStateOfProcessor(unit, model);
        updateSizes(unit, mode == MemoryMode::onlineSpare);
    }
    return hasChanged || model.redundancy != previous;
}
