/*
 * Fills boards and sockets for the code that builds the list: it encodes locations, composes
 * statuses, finds or adds boards and copies the SMBIOS data of a module into its socket. The
 * conversion functions at the top serve addModuleData(), which leaves the capacity unset if there
 * is no module. updateBoardSizes() sums these capacities, so it has to run after the sockets are
 * filled.
 */
#include "boards.h"

#include <algorithm>
#include <limits>

namespace {

// Converts a code from the SMBIOS tables to a value of the CIM property FormFactor.
unsigned short toCimFormFactor(uint8_t code)
{
    constexpr uint8_t dimm = 9, fullyBufferedDimm = 15;
    if (code == 0 || code > fullyBufferedDimm)
        return 1;
    // The CIM value is one below the code, so 9 becomes 8. Code 15 is treated like 9 and also
    // becomes 8, while 0 and codes above 15 become 1.
    return (code == fullyBufferedDimm ? dimm : code) - 1;
}

// Converts a code from the SMBIOS tables to a value of the CIM property MemoryType.
unsigned short toCimMemoryType(uint8_t code)
{
    constexpr uint8_t types[] = {0,  1,  0,  2,  6,  7,  8,  9,  10, 11, 12, 13, 14,
                                 15, 16, 17, 18, 19, 20, 21, 21, 0,  0,  0,  24};
    // The code is the index into the table, so the order of the entries matters. Codes from 25 on
    // are past its end and become 0.
    return code < std::size(types) ? types[code] : 0;
}

bool isModuleFormFactor(unsigned short formFactor)
{
    constexpr unsigned short simm = 2, rimm = 11, dimm = 8;
    return formFactor == simm || formFactor == rimm || formFactor == dimm;
}

unsigned short toCimTechnology(uint16_t typeDetails, bool isLoadReduced)
{
    constexpr uint16_t registered = 0x2000, unbuffered = 0x4000;
    // The registered bit is tested first and wins if both bits are set.
    if (typeDetails & registered)
        return isLoadReduced ? 9 : 7;
    return typeDetails & unbuffered ? 8 : 0;
}

std::optional<unsigned short> convertZeroToNullopt(unsigned short number)
{
    return number ? std::optional(number) : std::nullopt;
}

} // namespace

physloc_t makeBoardSlotLocation(uint8_t board)
{
    return {{0x7A, 0xFF, 0xFF, board, 0xFF, 0xFF, 0xFF, 0xFF}};
}

physloc_t makeSocketLocation(uint8_t board, uint8_t socket)
{
    return {{0x79, 0xFF, socket, board, 0xFF, 0xFF, 0xFF, 0xFF}};
}

MemoryStatus makeStatus(char const* partName, unsigned short healthState, std::initializer_list<StatusEntry> entries)
{
    MemoryStatus status = {.healthState = healthState};
    for (auto const& [code, text] : entries) {
        status.codes.push_back(code);
        status.texts.push_back(std::string(partName) + " status: " + text);
    }
    return status;
}

MemoryBoard makeBoard(physloc_t const& slot, bool isHostingBoard)
{
    MemoryBoard board;
    board.data.slotLocation = slot;
    board.data.hostingBoard = isHostingBoard;
    board.data.status = makeStatus("Memory board", 5, {{2, "OK"}});
    return board;
}

MemoryStatus makeUnknownBoardStatus()
{
    return makeStatus("Memory board", 0, {{0, "Unknown"}});
}

MemoryBoard& findOrAddBoard(physloc_t const& slot, MemoryBoards& boards)
{
    constexpr uint8_t notSet = 0xFF;
    auto const found = std::ranges::find_if(boards, [&](auto const& board) { return board.data.slotLocation == slot; });
    if (found != boards.end())
        return *found;
    // Adding a board can move the others in memory, so references from earlier calls must not be
    // used afterwards.
    return boards.emplace_back(makeBoard(slot, slot.bytes[3] == 0 || slot.bytes[3] == notSet));
}

void updateBoardSizes(MemoryBoards& boards)
{
    for (auto& [board, sockets] : boards) {
        // The sum is kept in 64 bits and capped before the cast, because the fields are filled
        // with an int: a total of 3000000000 is stored as 2147483647.
        constexpr uint64_t maxSize = std::numeric_limits<int>::max();
        uint64_t total = 0;
        for (auto const& socket : sockets)
            total += socket.capacity.value_or(0);
        board.availableMemory = board.totalMemory = static_cast<int>(std::min(total, maxSize));
    }
}

void addModuleData(MemoryModuleData& socket, DmiMemoryDevice const& device, DmiMemoryDeviceMappedAddress const* address,
                   DmiVRTDIMMAttributes const* attributes)
{
    auto const formFactor = toCimFormFactor(device.formFactor);
    if (device.getMegabytes() == 0 || !isModuleFormFactor(formFactor))
        return;
    socket.status = makeStatus("Memory module", 5, {{2, "OK"}});
    socket.capacity = device.getMegabytes();
    socket.dataWidth = convertZeroToNullopt(device.dataWidth);
    socket.totalWidth = convertZeroToNullopt(device.totalWidth);
    socket.formFactor = formFactor;
    socket.memoryType = toCimMemoryType(device.memoryType);
    socket.removalConditions = ZMV::removalConditions::whenOff;
    socket.manufacturer = device.manufacturer;
    socket.serialNumber = device.serialNumber;
    socket.maxSpeed = device.speed;
    // Integer division gives 0 for speeds above 1000, so the result is raised to at least 1: 400
    // gives 2, and 2400 gives 1. A speed of 0 stays 0 and isn't used as a divisor.
    socket.speed = device.speed ? std::max(1000 / device.speed, 1) : 0;
    if (address) {
        socket.positionInRow = address->partitionRowPosition;
        socket.interleavePosition = address->interleavePosition;
    }
    if (attributes) {
        socket.type = attributes->brandedMemory;
        socket.minVoltage = attributes->DIMMminVoltage;
        socket.technology = toCimTechnology(device.memoryTypeDetails, attributes->lrDimm);
    }
}
