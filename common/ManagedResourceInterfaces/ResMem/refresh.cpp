/*
 * Brings the model up to date with the ROM. ask() first fetches the open values and, after an
 * event or when the events can't be read, also those that may have changed. The redundancy is then
 * decoded from the ROM's number and the mode. Only after that are processors judged by their
 * modules, because this may overrule the decoded redundancy. The sizes are summed up last, from
 * the fresh states of units and modules.
 */
#include "modelling.h"

#include <algorithm>

namespace {

using Layout = MemoryModel::Layout;
using Redundancy = MemoryModel::Redundancy;

constexpr Redundancy wholeMirror = {MemoryMode::mirrored, true};

// Nothing when the ROM's number leaves the redundancy as it was.
std::optional<Redundancy> redundancyOf(uint32_t number, MemoryMode mode, bool hasFailedOver)
{
    using enum MemoryMode;
    if (number == 0)
        return Redundancy{mode == lockstep ? lockstep : advancedEcc, true};
    if (number == 1 && (mode == onlineSpare || mode == mirrored))
        return Redundancy{mode, true};
    // With either number, a mirror is still whole until a failover is known. The other modes that
    // get here, such as onlineSpare, have lost their redundancy.
    if ((number == 2 || number == 3) && mode != none && mode != mode6)
        return Redundancy{mode, mode == mirrored && !hasFailedOver};
    return std::nullopt;
}

// A processor answers for its modules; the states of boards come from events.
void judgeProcessor(MemoryModel::Unit& unit, MemoryModel& model)
{
    auto const isBad = [](auto const& socket) { return socket.second.holdsBadModule(); };
    auto const hasFailed = [&](auto const& socket) {
        return isBad(socket) && socket.second.module.lastKnown()->failed;
    };
    if (std::ranges::none_of(unit.sockets, isBad))
        return;
    unit.degraded = true;
    if (model.currentMode.lastKnown() != MemoryMode::mirrored)
        return;
    if (model.redundancyStatus.lastKnown() == 2U && std::ranges::any_of(unit.sockets, hasFailed))
        model.redundancy = {MemoryMode::mirrored, false};
    // The flag outlasts this call. The next refresh() decodes the number 2 again and would report
    // a whole mirror without it.
    model.hasFailedOver |= model.redundancy && *model.redundancy != wholeMirror;
}

// A module that the ROM has not told of is taken to be in use.
uint32_t availableIn(MemoryModel::Socket const& socket)
{
    auto const size = socket.device.megabytes();
    auto const& module = socket.module.lastKnown();
    if (!module)
        return size;
    // A module of 8192 MB counts as 0 when it isn't in use, as 4096 when it is redundant, and
    // otherwise in full.
    return !module->inUse ? 0 : module->redundant ? size / 2 : size;
}

void measure(MemoryModel::Unit& unit, bool hasSpares)
{
    // A unit counts as being at work as long as its state is unknown.
    bool const isAtWork = !unit.state.lastKnown() || unit.state.lastKnown()->atWork;
    unit.total = unit.available = 0;
    for (auto& [number, socket] : unit.sockets) {
        bool const counts = isAtWork && socket.holdsModule();
        auto const available = counts ? availableIn(socket) : 0;
        // With spares, the first size stored is kept, so a module that drops out of use later
        // doesn't lower the sum.
        if (socket.module.lastKnown() && !(hasSpares && socket.available))
            socket.available = available;
        unit.total += counts ? socket.device.megabytes() : 0;
        unit.available += socket.available.value_or(available);
    }
}

// Asks what is open, and what may have changed. Whether any answer is new.
bool ask(MemoryModel& model, RomServices& rom, bool mayHaveChanged, Logger const& logger)
{
    bool isNew = false;
    bool hasFailed = false;
    // Asks one question if it is due or its last answer is missing. Comparing the value before and
    // after keeps a repeated answer from counting as new.
    auto const update = [&](bool isDue, auto& fact, auto question, auto... of) {
        if (!isDue && !fact.needsRetry())
            return;
        auto const before = fact.current();
        hasFailed |= fact.update((rom.*question)(of...));
        isNew |= fact.current() != before;
    };
    // Capabilities and modes are never due because of an event; they are only asked again while an
    // answer is missing.
    update(false, model.capabilities, &RomServices::capabilities);
    update(false, model.configuredMode, &RomServices::configuredMode);
    update(false, model.currentMode, &RomServices::currentMode);
    update(mayHaveChanged, model.redundancyStatus, &RomServices::redundancy);
    for (auto& [number, unit] : model.units) {
        if (model.layout == Layout::boards && model.units.size() > 1)
            update(mayHaveChanged, unit.state, &RomServices::board, number);
        for (auto& [socketNumber, socket] : unit.sockets)
            update(mayHaveChanged, socket.module, &RomServices::module, model.layout, romUnit(model, number),
                   socketNumber);
    }
    if (hasFailed)
        logger.warn("the ROM doesn't tell all of the memory's state");
    return isNew;
}

} // namespace

uint8_t romUnit(MemoryModel const& model, uint8_t unit)
{
    // In one row, the socket number alone identifies a module, so the processors with the keys 1
    // and 2 are both addressed as 0.
    return model.layout == Layout::processorsInOneRow ? 0 : unit;
}

bool refresh(MemoryModel& model, RomServices& rom, PolledValue<bool> const& events, Logger const& logger)
{
    // needsRetry() is checked first, so the value is only dereferenced after a successful read.
    // Unread events don't count as having happened, but they still make ask() read everything that
    // may have changed.
    bool const hasHappened = !events.needsRetry() && *events.lastKnown();
    bool const isNew = ask(model, rom, hasHappened || events.needsRetry(), logger);

    // Only an event tells that boards have lost their mirror. While nobody tells, an impaired one counts as lost.
    bool const areBoards = model.layout == Layout::boards;
    // The assumption isn't stored in the model, so it ends as soon as the events can be read
    // again.
    bool const hasFailedOver = model.hasFailedOver || (areBoards && !events.current());
    auto const before = model.redundancy;
    auto const& mode = model.currentMode.lastKnown();
    // A number that doesn't fit the mode, such as 1 with lockstep, keeps the previous redundancy.
    // If there is none yet, advancedEcc without redundancy is the start.
    if (mode && !model.redundancyStatus.needsRetry())
        model.redundancy = redundancyOf(*model.redundancyStatus.lastKnown(), *mode, hasFailedOver)
                               .value_or(before.value_or(Redundancy{MemoryMode::advancedEcc, false}));
    for (auto& [number, unit] : model.units) {
        if (!areBoards && (hasHappened || isNew))
            judgeProcessor(unit, model);
        measure(unit, mode == MemoryMode::onlineSpare);
    }
    // The redundancy can change without a new answer: for mirrored boards with the number 2,
    // losing contact with the events is enough.
    return isNew || model.redundancy != before;
}
