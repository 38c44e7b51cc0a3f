#include "boards.h"

#include <algorithm>
#include <limits>

namespace {

// CIM numbers both differently from the firmware.
unsigned short formFactorOf(uint8_t code)
{
    constexpr uint8_t dimm = 9, fullyBufferedDimm = 15;
    if (code == 0 || code > fullyBufferedDimm)
        return 1;
    return (code == fullyBufferedDimm ? dimm : code) - 1;
}

unsigned short memoryTypeOf(uint8_t code)
{
    constexpr uint8_t types[] = {0,  1,  0,  2,  6,  7,  8,  9,  10, 11, 12, 13, 14,
                                 15, 16, 17, 18, 19, 20, 21, 21, 0,  0,  0,  24};
    return code < std::size(types) ? types[code] : 0;
}

bool isOfModule(unsigned short formFactor)
{
    constexpr unsigned short simm = 2, rimm = 11, dimm = 8;
    return formFactor == simm || formFactor == rimm || formFactor == dimm;
}

unsigned short technologyOf(uint16_t typeDetails, bool isLoadReduced)
{
    constexpr uint16_t registered = 0x2000, unbuffered = 0x4000;
    if (typeDetails & registered)
        return isLoadReduced ? 9 : 7;
    return typeDetails & unbuffered ? 8 : 0;
}

std::optional<unsigned short> unlessZero(unsigned short number)
{
    return number ? std::optional(number) : std::nullopt;
}

} // namespace

physloc_t boardSlot(uint8_t board)
{
    return {{0x7A, 0xFF, 0xFF, board, 0xFF, 0xFF, 0xFF, 0xFF}};
}

physloc_t moduleSocket(uint8_t board, uint8_t number)
{
    return {{0x79, 0xFF, number, board, 0xFF, 0xFF, 0xFF, 0xFF}};
}

memoryStatus makeStatus(char const* element, unsigned short healthState, std::initializer_list<StatusWord> words)
{
    memoryStatus status = {.healthState = healthState};
    for (auto const& [code, text] : words) {
        status.codes.push_back(code);
        status.texts.push_back(std::string(element) + " status: " + text);
    }
    return status;
}

MemoryBoard makeBoard(physloc_t const& slot, bool isHosting)
{
    MemoryBoard board;
    board.data.slotLocation = slot;
    board.data.hostingBoard = isHosting;
    board.data.status = makeStatus("Memory board", 5, {{2, "OK"}});
    return board;
}

memoryStatus unknownBoard()
{
    return makeStatus("Memory board", 0, {{0, "Unknown"}});
}

MemoryBoard& boardAt(physloc_t const& slot, MemoryBoards& boards)
{
    constexpr uint8_t none = 0xFF;
    auto const found = std::ranges::find_if(boards, [&](auto const& board) { return board.data.slotLocation == slot; });
    if (found != boards.end())
        return *found;
    return boards.emplace_back(makeBoard(slot, slot.bytes[3] == 0 || slot.bytes[3] == none));
}

void addUp(MemoryBoards& boards)
{
    for (auto& [board, sockets] : boards) {
        constexpr uint64_t most = std::numeric_limits<int>::max();
        uint64_t total = 0;
        for (auto const& socket : sockets)
            total += socket.capacity.value_or(0);
        board.availableMemory = board.totalMemory = static_cast<int>(std::min(total, most));
    }
}

void insertModule(memoryModuleData& socket, DmiMemoryDevice const& device, DmiMemoryDeviceMappedAddress const* address,
                  DmiVRTDIMMAttributes const* attributes)
{
    auto const formFactor = formFactorOf(device.formFactor);
    if (device.getMegabytes() == 0 || !isOfModule(formFactor))
        return;
    socket.status = makeStatus("Memory module", 5, {{2, "OK"}});
    socket.capacity = device.getMegabytes();
    socket.dataWidth = unlessZero(device.dataWidth);
    socket.totalWidth = unlessZero(device.totalWidth);
    socket.formFactor = formFactor;
    socket.memoryType = memoryTypeOf(device.memoryType);
    socket.removalConditions = ZMV::removalConditions::whenOff;
    socket.manufacturer = device.manufacturer;
    socket.serialNumber = device.serialNumber;
    socket.maxSpeed = device.speed;
    socket.speed = device.speed ? std::max(1000 / device.speed, 1) : 0;
    if (address) {
        socket.positionInRow = address->partitionRowPosition;
        socket.interleavePosition = address->interleavePosition;
    }
    if (attributes) {
        socket.type = attributes->brandedMemory;
        socket.minVoltage = attributes->DIMMminVoltage;
        socket.technology = technologyOf(device.memoryTypeDetails, attributes->lrDimm);
    }
}
