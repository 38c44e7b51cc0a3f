#include "modelling.h"

#include <algorithm>

namespace {

using Layout = MemoryModel::Layout;
using Redundancy = MemoryModel::Redundancy;

constexpr Redundancy intactMirror = {MemoryMode::mirrored, true};

// Decodes the redundancy status that the ROM reports. Returns std::nullopt if the status is not valid in this memory
// mode, so that the caller keeps the previous redundancy.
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

// Marks a processor, or a board of a processor, as degraded if one of its modules is faulty. In this case, also updates
// the redundancy of mirrored memory. This function is not meant for other boards, because applyEvent() updates them.
void applyModuleFaults(MemoryModel::Unit& unit, MemoryModel& model)
{
    auto const isFaulty = [](auto const& socket) { return socket.second.hasFaultyModule(); };
    auto const hasFailed = [&](auto const& socket) {
        return isFaulty(socket) && socket.second.module.lastKnown()->failed;
    };
    if (std::ranges::none_of(unit.sockets, isFaulty))
        return;
    unit.degraded = true;
    if (model.currentMode.lastKnown() != MemoryMode::mirrored)
        return;
    if (model.redundancyStatus.lastKnown() == 2U && std::ranges::any_of(unit.sockets, hasFailed))
        model.redundancy = {MemoryMode::mirrored, false};
    model.hasFailedOver |= model.redundancy && *model.redundancy != intactMirror;
}

// Returns the usable part of a module's memory, in MB. Returns the complete size until the ROM has reported the state
// of the module.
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
        // If there are spares, set the available size only once. It doesn't change when a module fails, because a spare
        // replaces the module.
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
    auto const readIfNeeded = [&](bool isOutdated, auto& value, auto readFunction, auto... arguments) {
        if (!isOutdated && !value.needsRetry())
            return;
        auto const previous = value.current();
        hasFailed |= value.update((rom.*readFunction)(arguments...));
        hasChanged |= value.current() != previous;
    };
    readIfNeeded(false, model.capabilities, &RomServices::readCapabilities);
    readIfNeeded(false, model.configuredMode, &RomServices::readConfiguredMode);
    readIfNeeded(false, model.currentMode, &RomServices::readCurrentMode);
    readIfNeeded(mayHaveChanged, model.redundancyStatus, &RomServices::readRedundancyStatus);
    for (auto& [number, unit] : model.units) {
        if (model.layout == Layout::boards && model.units.size() > 1)
            readIfNeeded(mayHaveChanged, unit.state, &RomServices::readBoardState, number);
        for (auto& [socketNumber, socket] : unit.sockets)
            readIfNeeded(mayHaveChanged, socket.module, &RomServices::readModule, model.layout,
                         getRomUnitNumber(model, number), socketNumber);
    }
    if (hasFailed)
        logger.warn("part of the state of the memory can't be read from the ROM");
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

    // If boards are mirrored, only an event reports that a mirror has replaced failed memory. If the events can't be
    // read, assume that there was such an event. This only makes a difference if the ROM reports the redundancy status
    // 2 or 3; see decodeRedundancy().
    bool const areBoards = model.layout == Layout::boards;
    bool const hasFailedOver = model.hasFailedOver || (areBoards && !events.current());
    auto const previous = model.redundancy;
    auto const& mode = model.currentMode.lastKnown();
    if (mode && !model.redundancyStatus.needsRetry())
        model.redundancy = decodeRedundancy(*model.redundancyStatus.lastKnown(), *mode, hasFailedOver)
                               .value_or(previous.value_or(Redundancy{MemoryMode::advancedEcc, false}));
    for (auto& [number, unit] : model.units) {
        if (!areBoards && (hasEvents || hasChanged))
            applyModuleFaults(unit, model);
        updateSizes(unit, mode == MemoryMode::onlineSpare);
    }
    return hasChanged || model.redundancy != previous;
}
