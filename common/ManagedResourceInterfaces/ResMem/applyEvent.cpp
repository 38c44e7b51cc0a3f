#include "modelling.h"

namespace {

using Event = RomDevice::Event;

// Values of Event::code.
enum : uint16_t { errorsCorrected = 1, errorNotCorrected = 2, spdChanged = 8 };
// Values of Event::subCode for events with the code errorNotCorrected.
enum : uint16_t { mirrorHasTakenOver = 2, boardIsRepaired = 4 };
constexpr uint8_t noBoard = 0xFF;
constexpr uint8_t noModule = 0xFF;

// Applies the change that an event describes to a byte of SPD data, and returns the new value.
uint8_t getChangedByte(uint8_t byte, Event const& event)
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

void applySpdChange(MemoryModel::Unit& board, Event const& event)
{
    auto const socket = board.sockets.find(event.module);
    if (socket == board.sockets.end() || socket->second.spd.empty())
        return;
    auto& byte = socket->second.spd.at(event.offset);
    byte = getChangedByte(byte, event);
}

// Returns the number of the board that an event concerns. Returns noBoard if the event contains no board number, or if
// it reports an uncorrected error of a complete board with the module number 0. If the system board, which has the
// number 0, is the only board, returns 0 instead of the number in the event.
uint8_t getBoardNumber(Event const& event, MemoryModel const& model)
{
    if (event.board == noBoard || (event.code == errorNotCorrected && event.concernsBoard && event.module == 0))
        return noBoard;
    return model.units.size() == 1 && model.units.contains(0) ? 0 : event.board;
}

} // namespace

void applyEvent(Event const& event, MemoryModel& model, RomServices& rom)
{
    bool const hasFailedOver = event.code == errorNotCorrected && event.subCode == mirrorHasTakenOver;
    if (hasFailedOver) {
        model.hasFailedOver = true;
        // The event shows that the memory is mirrored. The redundancy is lost until the ROM reports that it has been
        // restored.
        if (!model.currentMode.lastKnown())
            model.currentMode.update(MemoryMode::mirrored);
        if (model.currentMode.lastKnown() == MemoryMode::mirrored)
            model.redundancy = {MemoryMode::mirrored, false};
    }
    if (model.layout != MemoryModel::Layout::boards)
        return;

    auto const number = getBoardNumber(event, model);
    bool const concernsModule = !event.concernsBoard || (event.module != 0 && event.module != noModule);
    if (hasFailedOver && (number == noBoard || concernsModule) && !rom.mayHaveMirroredBoards()) {
        for (auto& [otherNumber, other] : model.units)
            other.degraded = false;
    }
    auto const board = model.units.find(number);
    if (board == model.units.end())
        return;
    if ((event.code == errorsCorrected || hasFailedOver) && concernsModule)
        board->second.degraded = true;
    else if (event.code == errorNotCorrected && event.subCode == boardIsRepaired)
        board->second.degraded = false;
    else if (event.code == spdChanged)
        applySpdChange(board->second, event);
}
