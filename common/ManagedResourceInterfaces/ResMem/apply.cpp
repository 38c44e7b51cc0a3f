/*
 * Carries one ROM event over into the memory model. A failover first changes the mode and
 * redundancy of the whole model. Everything after that applies to the layout with plain boards
 * only: the event finds its board, then sets or clears the board's degraded mark or changes one
 * byte of a module's SPD data.
 */
#include "modelling.h"

namespace {

using Event = RomDevice::Event;

enum : uint16_t { errorsCorrected = 1, errorNotCorrected = 2, moduleDataChanged = 8 };
enum : uint16_t { hasFailedOver = 2, isRepaired = 4 };
constexpr uint8_t none = 0xFF;

// Sums and differences wrap at 8 bits, so 0xFF plus 1 gives 0. Operation 6 replaces the bits that
// the operand masks out: 0xAB with the operands 0xF0 and 0x05 becomes 0xA5.
uint8_t changed(uint8_t byte, Event const& event)
{
    switch (event.operation) {
    case 1: return event.operand;
    case 2: return byte | event.operand;
    case 3: return byte & event.operand;
    case 4: return byte + event.operand;
    case 5: return byte - event.operand;
    case 6: return (byte & event.operand) | event.secondOperand;
    default: return byte;
    }
}

void changeModuleData(MemoryModel::Unit& board, Event const& event)
{
    auto const socket = board.sockets.find(event.module);
    if (socket == board.sockets.end() || socket->second.spd.empty())
        return;
    auto& byte = socket->second.spd.at(event.offset);
    byte = changed(byte, event);
}

// The board that an event is about, or none. A system board that is alone is meant by any number.
uint8_t boardOf(Event const& event, MemoryModel const& model)
{
    if (event.board == none || (event.code == errorNotCorrected && event.isOfBoard && event.module == 0))
        return none;
    return model.units.size() == 1 && model.units.contains(0) ? 0 : event.board;
}

} // namespace

void apply(Event const& event, MemoryModel& model, RomServices& rom)
{
    bool const failsOver = event.code == errorNotCorrected && event.subCode == hasFailedOver;
    if (failsOver) {
        model.hasFailedOver = true;
        // Only a mirror fails over. It counts as impaired until the ROM tells otherwise.
        if (!model.currentMode.lastKnown())
            model.currentMode.update(MemoryMode::mirrored);
        if (model.currentMode.lastKnown() == MemoryMode::mirrored)
            model.redundancy = {MemoryMode::mirrored, false};
    }
    if (model.layout != MemoryModel::Layout::boards)
        return;

    auto const number = boardOf(event, model);
    bool const isSpecific = !event.isOfBoard || (event.module != 0 && event.module != none);
    // A failover clears the old marks of all boards, so that afterwards at most the board found
    // below is marked. If the ROM groups boards, the marks stay.
    if (failsOver && (number == none || isSpecific) && !rom.groupsBoards()) {
        for (auto& [otherNumber, other] : model.units)
            other.degraded = false;
    }
    // `none` finds no board here, because describeMemory() accepts no board number above 9.
    auto const board = model.units.find(number);
    if (board == model.units.end())
        return;
    if ((event.code == errorsCorrected || failsOver) && isSpecific)
        board->second.degraded = true;
    else if (event.code == errorNotCorrected && event.subCode == isRepaired)
        board->second.degraded = false;
    else if (event.code == moduleDataChanged)
        changeModuleData(board->second, event);
}
