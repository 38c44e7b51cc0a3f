#include "modelling.h"

#include <algorithm>

namespace {

using Layout = MemoryModel::Layout;
using Redundancy = MemoryModel::Redundancy;

constexpr Redundancy wholeMirror = {MemoryMode::mirrored, true};

// Whether there is an answer.
template <class Fact>
bool update(std::optional<Fact>& fact, std::optional<Fact> const& answer)
{
    if (answer)
        fact = answer;
    return answer.has_value();
}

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
void judgeProcessor(MemoryModel::Unit& unit, bool mirrorIsInUse, MemoryModel& model)
{
    auto const isBad = [](auto const& socket) { return socket.second.holdsBadModule(); };
    auto const hasFailed = [&](auto const& socket) { return isBad(socket) && socket.second.module->failed; };
    if (std::ranges::none_of(unit.sockets, isBad))
        return;
    unit.degraded = true;
    if (model.currentMode != MemoryMode::mirrored)
        return;
    if (mirrorIsInUse && std::ranges::any_of(unit.sockets, hasFailed))
        model.redundancy = {MemoryMode::mirrored, false};
    model.hasFailedOver |= model.redundancy && *model.redundancy != wholeMirror;
}

void measure(MemoryModel::Unit& unit, bool availableIsFixed)
{
    uint32_t available = 0;
    unit.total = 0;
    for (auto const& [number, socket] : unit.sockets) {
        if (!unit.state || !unit.state->atWork || !socket.holdsModule())
            continue;
        auto const size = socket.device.megabytes();
        unit.total += size;
        if (socket.module->inUse)
            available += socket.module->redundant ? size / 2 : size;
    }
    if (!availableIsFixed)
        unit.available = available;
}

} // namespace

uint8_t romUnit(MemoryModel const& model, uint8_t unit)
{
    return model.layout == Layout::processorsInOneRow ? 0 : unit;
}

size_t refresh(MemoryModel& model, RomServices& rom)
{
    if (!model.capabilities || !model.configuredMode || !model.currentMode)
        rom.readModes(model);
    auto const mode = model.currentMode.value_or(MemoryMode::none);
    auto const redundancy = rom.redundancy();
    size_t unanswered = !model.capabilities + !model.configuredMode + !model.currentMode + !redundancy;
    if (redundancy)
        model.redundancy = redundancyOf(*redundancy, mode, model.hasFailedOver)
                               .value_or(model.redundancy.value_or(Redundancy{MemoryMode::advancedEcc, false}));

    for (auto& [number, unit] : model.units) {
        if (model.layout == Layout::boards && model.units.size() > 1)
            unanswered += !update(unit.state, rom.board(number));
        for (auto& [socketNumber, socket] : unit.sockets)
            unanswered += !update(socket.module, rom.module(model.layout, romUnit(model, number), socketNumber));
        if (model.layout != Layout::boards)
            judgeProcessor(unit, redundancy == 2U, model);
        measure(unit, model.availableIsFixed);
    }
    // What a spare takes over later is not lost.
    model.availableIsFixed |= mode == MemoryMode::onlineSpare && unanswered == 0;
    return unanswered;
}
