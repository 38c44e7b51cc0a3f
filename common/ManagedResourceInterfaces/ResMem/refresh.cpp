#include "modelling.h"

#include <algorithm>
#include <utility>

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
    if ((number == 2 || number == 3) && mode != none && mode != mode6)
        return Redundancy{mode, mode == mirrored && !hasFailedOver};
    return std::nullopt;
}

// A processor answers for its modules; the states of boards come from events.
void judgeProcessor(MemoryModel::Unit& unit, MemoryModel& model)
{
    auto const isBad = [](auto const& socket) { return socket.second.holdsBadModule(); };
    auto const hasFailed = [&](auto const& socket) { return isBad(socket) && socket.second.module->failed; };
    if (std::ranges::none_of(unit.sockets, isBad))
        return;
    unit.degraded = true;
    if (model.currentMode != MemoryMode::mirrored)
        return;
    if (model.redundancyStatus == 2U && std::ranges::any_of(unit.sockets, hasFailed))
        model.redundancy = {MemoryMode::mirrored, false};
    model.hasFailedOver |= model.redundancy && *model.redundancy != wholeMirror;
}

// A module that the ROM has not told of is taken to be in use.
uint32_t availableIn(MemoryModel::Socket const& socket)
{
    auto const size = socket.device.megabytes();
    if (!socket.module)
        return size;
    return !socket.module->inUse ? 0 : socket.module->redundant ? size / 2 : size;
}

void measure(MemoryModel::Unit& unit, bool hasSpares)
{
    bool const isAtWork = !unit.state || unit.state->atWork;
    unit.total = unit.available = 0;
    for (auto& [number, socket] : unit.sockets) {
        bool const counts = isAtWork && socket.holdsModule();
        auto const available = counts ? availableIn(socket) : 0;
        if (socket.module && !(hasSpares && socket.available))
            socket.available = available;
        unit.total += counts ? socket.device.megabytes() : 0;
        unit.available += socket.available.value_or(available);
    }
}

// Asks what is open, or everything that may change. Whether any answer is new.
bool ask(MemoryModel& model, RomServices& rom, OpenFacts& open, bool everything)
{
    bool isNew = false;
    // Whether the fact was open already and stays so.
    auto const update = [&](auto& fact, auto question, auto... of) {
        auto const answer = (rom.*question)(of...);
        if (!answer)
            return !open.insert(&fact).second;
        open.erase(&fact);
        isNew |= fact != answer;
        fact = answer;
        return false;
    };
    auto const mark = [&](bool& isSilent, bool now) { isNew |= std::exchange(isSilent, now) != now; };
    auto const isDue = [&](auto const& fact) { return everything || open.contains(&fact); };

    if (!model.capabilities)
        update(model.capabilities, &RomServices::capabilities);
    if (!model.configuredMode)
        update(model.configuredMode, &RomServices::configuredMode);
    if (!model.currentMode)
        update(model.currentMode, &RomServices::currentMode);
    if (isDue(model.redundancyStatus))
        mark(model.redundancyIsSilent, update(model.redundancyStatus, &RomServices::redundancy));
    for (auto& [number, unit] : model.units) {
        if (model.layout == Layout::boards && model.units.size() > 1 && isDue(unit.state))
            update(unit.state, &RomServices::board, number);
        for (auto& [socketNumber, socket] : unit.sockets) {
            if (isDue(socket.module))
                mark(socket.isSilent,
                     update(socket.module, &RomServices::module, model.layout, romUnit(model, number), socketNumber));
        }
    }
    return isNew;
}

} // namespace

uint8_t romUnit(MemoryModel const& model, uint8_t unit)
{
    return model.layout == Layout::processorsInOneRow ? 0 : unit;
}

bool refresh(MemoryModel& model, RomServices& rom, OpenFacts& open, Reading<bool> const& events)
{
    bool const hasHappened = !events.isOpen() && *events.last();
    bool const isNew = ask(model, rom, open, hasHappened || events.isOpen());

    // Only an event tells that boards have lost their mirror. While nobody tells, an impaired one counts as lost.
    bool const areBoards = model.layout == Layout::boards;
    bool const hasFailedOver = model.hasFailedOver || (areBoards && !events.now());
    auto const before = model.redundancy;
    if (model.currentMode && model.redundancyStatus)
        model.redundancy = redundancyOf(*model.redundancyStatus, *model.currentMode, hasFailedOver)
                               .value_or(before.value_or(Redundancy{MemoryMode::advancedEcc, false}));
    for (auto& [number, unit] : model.units) {
        if (!areBoards && (hasHappened || isNew))
            judgeProcessor(unit, model);
        measure(unit, model.currentMode == MemoryMode::onlineSpare);
    }
    return isNew || model.redundancy != before;
}
