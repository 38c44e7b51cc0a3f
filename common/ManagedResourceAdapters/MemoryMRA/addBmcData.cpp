// Completes the list of memory boards with the boards and modules that the BMC reports. This is only needed on non-x86
// servers. If the server consists of cells, the BMC has a list of the modules in each cell. Otherwise, the BMC lists
// all boards and modules in its inventory.
#include "BmcInventory.h"
#include "ZMVPhysloc.h"
#include "boards.h"
#include "toValidText.h"

#include <algorithm>
#include <span>

namespace {

constexpr uint8_t notSet = 0xFF;                               // value of the unused bytes of a location
constexpr uint8_t boardSlotKind = 0xA, moduleSocketKind = 0x9; // values of the low four bits of a location's first byte

physloc_t replaceKind(physloc_t location, uint8_t kind)
{
    location.bytes[0] = (location.bytes[0] & 0xF0) | kind;
    return location;
}

std::string describeLocation(physloc_t const& location)
{
    return ZMV::ZMVPhysloc::physlocToHWLocation(location);
}

template <class Visit>
void forEachSocket(BMC_cellinfo_t const& cell, Visit visit)
{
    constexpr uint8_t noSocket = 0xFF;
    auto const count = std::min<size_t>(cell.count, std::size(cell.dimms));
    for (auto const& dimm : std::span(cell.dimms).first(count)) {
        if (dimm.marker != noSocket)
            visit(dimm);
    }
}

unsigned int getMegabytes(auto const& dimm)
{
    constexpr uint8_t noModule = 3, maxExponent = 31;
    return dimm.kind == noModule || dimm.sizeExponent > maxExponent ? 0 : 1U << dimm.sizeExponent;
}

// Warnings for boards that are missing from the SMBIOS tables. unlistedBoardOfModuleWarning is used if the BMC lists a
// module on the board, but has no readable record of the board itself.
constexpr char const* unlistedBoardWarning =
    "FRUs reported additional memory board (%s). SMBIOS only reported %zu memory board(s)";
constexpr char const* unlistedBoardOfModuleWarning =
    "Found new Memory Board FRU at %s which did not match any of the %zu SMBIOS reported memory board(s)";

// Returns the index of the board in a slot. If the list doesn't contain this board, adds the board and logs `warning`.
size_t findOrAddBoardInSlot(physloc_t const& slot, MemoryBoards& boards, Logger const& logger,
                            char const* warning = unlistedBoardWarning)
{
    auto const found = std::ranges::find_if(boards, [&](auto const& board) { return board.data.slotLocation == slot; });
    if (found != boards.end())
        return found - boards.begin();
    logger.warn(warning, describeLocation(slot).c_str(), boards.size());
    boards.push_back(makeBoard(slot, true));
    return boards.size() - 1;
}

// Returns the socket at a location. If the board has no such socket, adds a socket with the bank label `label` and logs
// a warning.
MemoryModuleData& findOrAddSocket(physloc_t const& location, MemoryBoard& board, std::string const& label,
                                  Logger const& logger)
{
    auto const found = std::ranges::find(board.sockets, location, &MemoryModuleData::slotLocation);
    if (found != board.sockets.end())
        return *found;
    logger.warn("Found DIMM FRU at %s which did not match any of the %zu DIMMs SMBIOS reported.",
                describeLocation(location).c_str(), board.sockets.size());
    auto& socket = board.sockets.emplace_back();
    socket.slotLocation = location;
    socket.bankLabel = label;
    return socket;
}

void setSizeAndHealthyStatus(MemoryModuleData& socket, uint32_t megabytes)
{
    socket.capacity = megabytes;
    socket.status = makeStatus("Memory module", 5, {{2, "OK"}});
}

// Adds the number of the blade or cabinet to the locations of all boards and sockets, because the SMBIOS tables may not
// contain this number. `byte` is the index of the byte that contains the number in a location. Does nothing if the
// location of the first board already contains a number in this byte.
void addMissingEnclosureNumber(MemoryBoards& boards, size_t byte, uint8_t number)
{
    if (boards.empty() || boards.front().data.slotLocation.bytes[byte] != notSet)
        return;
    auto const setNumber = [&](physloc_t& location) {
        if (location != BMC_physloc_NULL)
            location.bytes[byte] = number;
    };
    for (auto& board : boards) {
        setNumber(board.data.slotLocation);
        for (auto& socket : board.sockets)
            setNumber(socket.slotLocation);
    }
}

// Adds the memory of a cell to the list of boards. Each cell has one board.
void mergeCell(BMC_cellinfo_t const& cell, MemoryBoards& boards, Logger const& logger)
{
    constexpr size_t cabinet = 7;
    auto slot = cell.location;
    slot.bytes[0] = 0x7A;
    addMissingEnclosureNumber(boards, cabinet, slot.bytes[cabinet]);
    auto& board = boards[findOrAddBoardInSlot(slot, boards, logger)];
    forEachSocket(cell, [&](auto const& dimm) {
        auto location = cell.location;
        location.bytes[0] = 0x79;
        location.bytes[2] = dimm.id;
        char label[32];
        std::snprintf(label, sizeof label, "Cell %d: DIMM %02X", cell.location.bytes[4], dimm.id);
        auto& socket = findOrAddSocket(location, board, label, logger);
        if (auto const size = getMegabytes(dimm)) {
            setSizeAndHealthyStatus(socket, size);
            socket.memoryType = 21;
            socket.manufacturer = "JQ";
        }
    });
}

// Adds the memory boards and modules of the BMC's inventory to the list of boards. Call mergeBoard() for each board and
// mergeModule() for each module. Keep the order of the inventory, in which the modules of a board follow each other.
class InventoryMerger {
public:
    InventoryMerger(MemoryBoards& boards, BmcInventory const& inventory, Logger const& logger)
        : _boards(boards),
          _isBlade(inventory.getBmc().isBlade),
          _logger(logger),
          _hasSmbiosBoards(!boards.empty()),
          _boardsHaveNumbers(!inventory.isOneOfProducts({0x8202}))
    {
    }

    void mergeBoard(MemoryPart const& part);
    void mergeModule(MemoryPart const& part);
    // Compares the number of sockets on each board with the number of modules that the BMC's inventory lists on this
    // board. Logs a message if there are more sockets than modules. Ignores boards without modules in the inventory.
    void logUnconfirmedSockets();

private:
    void selectBoardOfModule(physloc_t const& module);
    size_t findOrAddBoardOfModule(physloc_t const& module, physloc_t const& slot);

    MemoryBoards& _boards;
    bool const _isBlade;
    Logger const& _logger;
    bool const _hasSmbiosBoards;
    bool const _boardsHaveNumbers;
    // The index of the board to which mergeModule() adds modules.
    std::optional<size_t> _currentBoard;
    // The board slot that selectBoardOfModule() has calculated from the location of a module. mergeModule() calls this
    // function again if the next module belongs to another slot.
    physloc_t _slot = BMC_physloc_NULL;
    // The number of modules that the inventory lists on each board. The key is the index of the board.
    std::map<size_t, size_t> _moduleCounts;
};

void InventoryMerger::mergeBoard(MemoryPart const& part)
{
    if (!part.attributes.lastKnown())
        return;
    auto const slot = replaceKind(part.location, boardSlotKind);
    _currentBoard = findOrAddBoardInSlot(slot, _boards, _logger);
    if (slot.bytes[3] != notSet && _boardsHaveNumbers)
        _boards[*_currentBoard].data.hostingBoard = false;
}

// Finds or adds the board to which a module belongs, and stores the index of this board in _currentBoard.
void InventoryMerger::selectBoardOfModule(physloc_t const& module)
{
    constexpr size_t blade = 4;
    auto slot = replaceKind(module, boardSlotKind);
    slot.bytes[1] = slot.bytes[2] = notSet;
    if (!_boardsHaveNumbers)
        slot.bytes[3] = notSet;
    else if (_isBlade)
        addMissingEnclosureNumber(_boards, blade, slot.bytes[blade]);
    _currentBoard = findOrAddBoardOfModule(module, slot);
    _boards[*_currentBoard].data.hostingBoard = slot.bytes[3] == notSet;
    _slot = slot;
}

// Returns the index of the board to which a module belongs. If a board in the list already contains the socket of the
// module, returns this board, even if the board is not in `slot`. This can happen because the SMBIOS tables may list
// the modules of several processors on a single board. If no board contains the socket, finds or adds the board in
// `slot`.
size_t InventoryMerger::findOrAddBoardOfModule(physloc_t const& module, physloc_t const& slot)
{
    auto const socket = replaceKind(module, moduleSocketKind);
    auto const found = std::ranges::find_if(_boards, [&](auto const& board) {
        return std::ranges::count(board.sockets, socket, &MemoryModuleData::slotLocation) != 0;
    });
    return found != _boards.end() ? found - _boards.begin()
                                  : findOrAddBoardInSlot(slot, _boards, _logger, unlistedBoardOfModuleWarning);
}

void InventoryMerger::mergeModule(MemoryPart const& part)
{
    auto const differs = [&](size_t byte) { return part.location.bytes[byte] != _slot.bytes[byte]; };
    if (_boards.empty() || differs(4) || (differs(3) && _boardsHaveNumbers))
        selectBoardOfModule(part.location);
    if (!_currentBoard) {
        _logger.warn(
            "found FRU or Memory Board at %s\nwhich did not match any of the %zu SMBIOS reported memory board(s)",
            describeLocation(part.location).c_str(), _boards.size());
        return;
    }
    ++_moduleCounts[*_currentBoard];
    auto& board = _boards[*_currentBoard];
    auto const location = replaceKind(part.location, moduleSocketKind);
    if (!part.attributes.lastKnown()) {
        // The inventory record of the module can't be read. If the SMBIOS tables list the socket, they also describe
        // the module. Otherwise, nothing is known about the module, and the status of the board becomes unknown.
        if (std::ranges::count(board.sockets, location, &MemoryModuleData::slotLocation) == 0)
            board.data.status = makeUnknownBoardStatus();
        return;
    }
    auto const name = ZMV::toValidText(part.name);
    auto& socket = findOrAddSocket(location, board, name, _logger);
    auto const& attributes = *part.attributes.lastKnown();
    if (!attributes.partNumber.empty())
        socket.partNumber = attributes.partNumber;
    if (!attributes.serialNumber.empty())
        socket.serialNumber = attributes.serialNumber;
    if (attributes.memoryType)
        socket.memoryType = attributes.memoryType;
    if (attributes.maxSpeed) {
        socket.speed = attributes.speed;
        socket.maxSpeed = attributes.maxSpeed;
    }
    if (_hasSmbiosBoards)
        return;
    socket.bankLabel = name;
    if (attributes.totalWidth)
        socket.totalWidth = attributes.totalWidth;
    if (attributes.megabytes)
        setSizeAndHealthyStatus(socket, attributes.megabytes);
}

void InventoryMerger::logUnconfirmedSockets()
{
    for (auto const& [boardIndex, moduleCount] : _moduleCounts) {
        if (auto const sockets = _boards[boardIndex].sockets.size(); moduleCount < sockets)
            _logger.info("SMBIOS reported %zu sockets per board, but FRUs verified %zu.", sockets, moduleCount);
    }
}

} // namespace

void addBmcData(MemoryBoards& boards, BmcInventory const& inventory, Logger const& logger)
{
    if (inventory.isBmcOpen() && inventory.isCellular()) {
        for (auto const& cell : inventory.getCells())
            mergeCell(cell, boards, logger);
    } else if (inventory.isBmcOpen()) {
        InventoryMerger merger(boards, inventory, logger);
        for (auto const& part : inventory.getParts())
            part.isModule ? merger.mergeModule(part) : merger.mergeBoard(part);
        merger.logUnconfirmedSockets();
    }
    if (!inventory.hasReadAllCells()) {
        for (auto& board : boards)
            board.data.status = makeUnknownBoardStatus();
    }
}

uint64_t getTotalMegabytes(BmcInventory const& inventory)
{
    uint64_t total = 0;
    for (auto const& cell : inventory.getCells())
        forEachSocket(cell, [&](auto const& dimm) { total += getMegabytes(dimm); });
    for (auto const& part : inventory.getParts())
        total += part.attributes.lastKnown() ? part.attributes.lastKnown()->megabytes : 0;
    return total;
}
