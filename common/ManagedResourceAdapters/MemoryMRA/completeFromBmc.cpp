// The memory as the BMC of a server other than x86 knows it: by its inventory, or by the cells of a cellular server.
#include "BmcInventory.h"
#include "ZMVPhysloc.h"
#include "boards.h"
#include "toValidText.h"

#include <algorithm>
#include <span>

namespace {

constexpr uint8_t none = 0xFF;
constexpr uint8_t slotOfBoard = 0xA, socketOfModule = 0x9; // kinds of locations

physloc_t ofKind(physloc_t location, uint8_t kind)
{
    location.bytes[0] = (location.bytes[0] & 0xF0) | kind;
    return location;
}

std::string readable(physloc_t const& location)
{
    return ZMV::ZMVPhysloc::physlocToHWLocation(location);
}

template <class Visit>
void forEachSocket(BMC_cellinfo_t const& cell, Visit visit)
{
    auto const count = std::min<size_t>(cell.count, std::size(cell.dimms));
    for (auto const& dimm : std::span(cell.dimms).first(count)) {
        if (dimm.marker != none)
            visit(dimm);
    }
}

unsigned int megabytes(auto const& dimm)
{
    constexpr uint8_t noModule = 3, biggestExponent = 31;
    return dimm.kind == noModule || dimm.sizeExponent > biggestExponent ? 0 : 1U << dimm.sizeExponent;
}

// What is said of boards that the firmware has not told of, by where they are found.
constexpr char const* foundByItself =
    "FRUs reported additional memory board (%s). SMBIOS only reported %zu memory board(s)";
constexpr char const* foundByModule =
    "Found new Memory Board FRU at %s which did not match any of the %zu SMBIOS reported memory board(s)";

// The position of the board in a slot; a new one is added.
size_t boardAt(physloc_t const& slot, MemoryBoards& boards, Logger const& logger, char const* warning = foundByItself)
{
    auto const found = std::ranges::find_if(boards, [&](auto const& board) { return board.data.slotLocation == slot; });
    if (found != boards.end())
        return found - boards.begin();
    logger.warn(warning, readable(slot).c_str(), boards.size());
    boards.push_back(makeBoard(slot, true));
    return boards.size() - 1;
}

memoryModuleData& socketAt(physloc_t const& location, MemoryBoard& board, std::string const& label,
                           Logger const& logger)
{
    auto const found = std::ranges::find(board.sockets, location, &memoryModuleData::slotLocation);
    if (found != board.sockets.end())
        return *found;
    logger.warn("Found DIMM FRU at %s which did not match any of the %zu DIMMs SMBIOS reported.",
                readable(location).c_str(), board.sockets.size());
    auto& socket = board.sockets.emplace_back();
    socket.slotLocation = location;
    socket.bankLabel = label;
    return socket;
}

void putModule(memoryModuleData& socket, uint32_t size)
{
    socket.capacity = size;
    socket.status = makeStatus("Memory module", 5, {{2, "OK"}});
}

// The firmware doesn't know the number of the blade or cabinet that everything is in: a byte of each location.
void enclose(MemoryBoards& boards, size_t byte, uint8_t number)
{
    if (boards.empty() || boards.front().data.slotLocation.bytes[byte] != none)
        return;
    auto const complete = [&](physloc_t& location) {
        if (location != BMC_physloc_NULL)
            location.bytes[byte] = number;
    };
    for (auto& board : boards) {
        complete(board.data.slotLocation);
        for (auto& socket : board.sockets)
            complete(socket.slotLocation);
    }
}

void addCell(BMC_cellinfo_t const& cell, MemoryBoards& boards, Logger const& logger)
{
    constexpr size_t cabinet = 7;
    auto slot = cell.location;
    slot.bytes[0] = 0x7A;
    enclose(boards, cabinet, slot.bytes[cabinet]);
    auto& board = boards[boardAt(slot, boards, logger)];
    forEachSocket(cell, [&](auto const& dimm) {
        auto location = cell.location;
        location.bytes[0] = 0x79;
        location.bytes[2] = dimm.id;
        char label[32];
        std::snprintf(label, sizeof label, "Cell %d: DIMM %02X", cell.location.bytes[4], dimm.id);
        auto& socket = socketAt(location, board, label, logger);
        if (auto const size = megabytes(dimm)) {
            putModule(socket, size);
            socket.memoryType = 21;
            socket.manufacturer = "JQ";
        }
    });
}

// Goes through the inventory in its order, in which the modules of a board follow each other.
class Walk {
public:
    Walk(MemoryBoards& boards, BmcInventory const& inventory, Logger const& logger)
        : _boards(boards),
          _isBlade(inventory.bmc().isBlade),
          _logger(logger),
          _firmwareKnowsModules(!boards.empty()),
          _boardsHaveNumbers(!inventory.isOwn({0x8202}))
    {
    }

    void addBoard(MemoryPart const& part);
    void addModule(MemoryPart const& part);
    void finish();

private:
    void beginBoard(physloc_t const& module);
    size_t boardOf(physloc_t const& module, physloc_t const& slot);

    MemoryBoards& _boards;
    bool const _isBlade;
    Logger const& _logger;
    bool const _firmwareKnowsModules;
    bool const _boardsHaveNumbers;
    std::optional<size_t> _board;       // that the next modules are on
    physloc_t _slot = BMC_physloc_NULL; // where they say that it is
    std::map<size_t, size_t> _modules;  // how many there are on each board
};

void Walk::addBoard(MemoryPart const& part)
{
    if (!part.facts.lastKnown())
        return;
    auto const slot = ofKind(part.location, slotOfBoard);
    _board = boardAt(slot, _boards, _logger);
    if (slot.bytes[3] != none && _boardsHaveNumbers)
        _boards[*_board].data.hostingBoard = false;
}

void Walk::beginBoard(physloc_t const& module)
{
    constexpr size_t blade = 4;
    auto slot = ofKind(module, slotOfBoard);
    slot.bytes[1] = slot.bytes[2] = none;
    if (!_boardsHaveNumbers)
        slot.bytes[3] = none;
    else if (_isBlade)
        enclose(_boards, blade, slot.bytes[blade]);
    _board = boardOf(module, slot);
    _boards[*_board].data.hostingBoard = slot.bytes[3] == none;
    _slot = slot;
}

// The firmware may have put the modules of several processors on one board.
size_t Walk::boardOf(physloc_t const& module, physloc_t const& slot)
{
    auto const socket = ofKind(module, socketOfModule);
    auto const found = std::ranges::find_if(_boards, [&](auto const& board) {
        return std::ranges::count(board.sockets, socket, &memoryModuleData::slotLocation) != 0;
    });
    return found != _boards.end() ? found - _boards.begin() : boardAt(slot, _boards, _logger, foundByModule);
}

void Walk::addModule(MemoryPart const& part)
{
    auto const differs = [&](size_t byte) { return part.location.bytes[byte] != _slot.bytes[byte]; };
    if (_boards.empty() || differs(4) || (differs(3) && _boardsHaveNumbers))
        beginBoard(part.location);
    if (!_board) {
        _logger.warn(
            "found FRU or Memory Board at %s\nwhich did not match any of the %zu SMBIOS reported memory board(s)",
            readable(part.location).c_str(), _boards.size());
        return;
    }
    ++_modules[*_board];
    auto& board = _boards[*_board];
    auto const location = ofKind(part.location, socketOfModule);
    if (!part.facts.lastKnown()) {
        // What is in a socket that the firmware lists, it tells, too.
        if (std::ranges::count(board.sockets, location, &memoryModuleData::slotLocation) == 0)
            board.data.status = unknownBoard();
        return;
    }
    auto const name = ZMV::toValidText(part.name);
    auto& socket = socketAt(location, board, name, _logger);
    auto const& facts = *part.facts.lastKnown();
    if (!facts.partNumber.empty())
        socket.partNumber = facts.partNumber;
    if (!facts.serialNumber.empty())
        socket.serialNumber = facts.serialNumber;
    if (facts.memoryType)
        socket.memoryType = facts.memoryType;
    if (facts.maxSpeed) {
        socket.speed = facts.speed;
        socket.maxSpeed = facts.maxSpeed;
    }
    if (_firmwareKnowsModules)
        return;
    socket.bankLabel = name;
    if (facts.totalWidth)
        socket.totalWidth = facts.totalWidth;
    if (facts.megabytes)
        putModule(socket, facts.megabytes);
}

void Walk::finish()
{
    for (auto const& [number, modules] : _modules) {
        if (auto const sockets = _boards[number].sockets.size(); modules < sockets)
            _logger.info("SMBIOS reported %zu sockets per board, but FRUs verified %zu.", sockets, modules);
    }
}

} // namespace

void completeFromBmc(MemoryBoards& boards, BmcInventory const& inventory, Logger const& logger)
{
    if (inventory.isOpen() && inventory.isCellular()) {
        for (auto const& cell : inventory.cells())
            addCell(cell, boards, logger);
    } else if (inventory.isOpen()) {
        Walk walk(boards, inventory, logger);
        for (auto const& part : inventory.parts())
            part.isModule ? walk.addModule(part) : walk.addBoard(part);
        walk.finish();
    }
    if (!inventory.isComplete()) {
        for (auto& board : boards)
            board.data.status = unknownBoard();
    }
}

uint64_t megabytesFromBmc(BmcInventory const& inventory)
{
    uint64_t total = 0;
    for (auto const& cell : inventory.cells())
        forEachSocket(cell, [&](auto const& dimm) { total += megabytes(dimm); });
    for (auto const& part : inventory.parts())
        total += part.facts.lastKnown() ? part.facts.lastKnown()->megabytes : 0;
    return total;
}
