// The memory as the BMC of a server other than x86 knows it: by its inventory, or by the cells of a cellular server.
#include "InventoryRecord.h"
#include "LittleEndian.h"
#include "ZMVPhysloc.h"
#include "ZMVSettings.h"
#include "boards.h"

#include <algorithm>
#include <array>
#include <atomic>

namespace {

constexpr uint8_t none = 0xFF;
constexpr uint8_t slotOfBoard = 0xA, socketOfModule = 0x9; // kinds of locations
constexpr uint8_t inventoryLocator = 0x11, boardEntity = 0x08, moduleEntity = 0x20;
constexpr uint8_t older = 2, ddr3 = 3; // kinds of modules

std::atomic<int> failures = 0;

// Takes note of what the BMC doesn't answer.
bool isAnswered(int error)
{
    bool const answered = error == 0 || error == BMC_FRU_PARSEABLE;
    failures += !answered;
    return answered;
}

bool isOwn(BMC_t const& bmc, std::initializer_list<uint16_t> products)
{
    return bmc.manufacturerId == ZMV::settings::ipmiManufacturer && std::ranges::count(products, bmc.productId) != 0;
}

bool isCellular(BMC_t const& bmc)
{
    return isOwn(bmc, {0x1000, 0x1001});
}

physloc_t ofKind(physloc_t location, uint8_t kind)
{
    location.bytes[0] = (location.bytes[0] & 0xF0) | kind;
    return location;
}

std::string readable(physloc_t const& location)
{
    return ZMV::ZMVPhysloc::physlocToHWLocation(location);
}

std::vector<BMC_cellinfo_t> cellsOf(BMC_t& bmc, Logger const& logger)
{
    std::array<uint8_t, 3072> partitions = {};
    int const error = BMC_property_get(&bmc, bmc.partitionTable, 0, 0, partitions.size(), partitions.data());
    if (!isAnswered(error))
        logger.error("Can't get Group A: %s", BMC_strerror(error));
    std::vector<BMC_cellinfo_t> cells;
    for (int number = 0; number < 16; ++number) {
        BMC_cellinfo_t cell = {};
        if ((partitions[number] & 0x3F) == bmc.partition && isAnswered(BMC_CellInfo_get(&bmc, number, &cell)))
            cells.push_back(cell);
    }
    return cells;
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

// ---- What a module's record says of it

struct ModuleFacts {
    uint32_t megabytes = 0;
    unsigned short memoryType = 0;
    unsigned short totalWidth = 0;
    std::string partNumber;
    std::string serialNumber;
    std::optional<unsigned int> speed;
    std::optional<unsigned int> maxSpeed;
};

std::string textAt(FRU_t const& fru, size_t offset)
{
    constexpr size_t longest = 18;
    auto const* text = reinterpret_cast<char const*>(fru.spd) + offset;
    return ZMV::validText({text, strnlen(text, longest)});
}

std::string numberAt(FRU_t const& fru, size_t offset)
{
    auto const number = littleEndian<uint32_t>(fru.spd, offset);
    char text[16] = {};
    if (number != 0)
        std::snprintf(text, sizeof text, "%010x", number);
    return text;
}

// Of older modules: the cycle time in nanoseconds and a fraction, four bits each.
void readCycleTime(uint8_t byte, ModuleFacts& facts)
{
    constexpr unsigned int oddFractions[] = {250, 330, 660, 750};
    unsigned int const fraction = byte & 0x0F;
    bool const isOdd = fraction >= 10 && fraction < 10 + std::size(oddFractions);
    unsigned int const picoseconds = (byte >> 4) * 1000 + (isOdd ? oddFractions[fraction - 10] : fraction * 100);
    if (picoseconds == 0)
        return;
    facts.speed = (byte >> 4) + (fraction > 4 ? 1 : 0);
    facts.maxSpeed = 1000000 / picoseconds;
}

ModuleFacts factsOf(FRU_t const& fru)
{
    constexpr uint8_t types[] = {0, 2, 5, 0, 17, 10, 18, 20, 21, 21, 21, 24};
    ModuleFacts facts;
    if (fru.memoryKind == older || fru.memoryKind == ddr3)
        facts.megabytes = static_cast<uint32_t>(fru.memorySize >> 20);
    if (fru.memoryKind == older) {
        facts.memoryType = fru.spd[2] < std::size(types) ? types[fru.spd[2]] : 0;
        facts.totalWidth = littleEndian<uint16_t>(fru.spd, 6);
        facts.partNumber = textAt(fru, 73);
        facts.serialNumber = numberAt(fru, 95);
        readCycleTime(fru.spd[9], facts);
    } else if (fru.memoryKind == ddr3) {
        facts.memoryType = 24;
        facts.partNumber = textAt(fru, 128);
        facts.serialNumber = numberAt(fru, 122);
    }
    return facts;
}

// ---- The boards and their sockets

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
    int total = 0;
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
            total += size;
        }
    });
    board.data.availableMemory = board.data.totalMemory = total;
}

// Goes through the inventory in its order, in which the modules of a board follow each other.
class Inventory {
public:
    Inventory(MemoryBoards& boards, BMC_t& bmc, Logger const& logger)
        : _boards(boards),
          _bmc(bmc),
          _logger(logger),
          _firmwareKnowsModules(!boards.empty()),
          _boardsHaveNumbers(!isOwn(bmc, {0x8202}))
    {
    }

    void addBoard(SDR_other_t const& record);
    void addModule(SDR_other_t const& record);
    void finish();

private:
    void beginBoard(physloc_t const& module);
    size_t boardOf(physloc_t const& module, physloc_t const& slot);

    MemoryBoards& _boards;
    BMC_t& _bmc;
    Logger const& _logger;
    bool const _firmwareKnowsModules;
    bool const _boardsHaveNumbers;
    std::optional<size_t> _board;        // that the next modules are on
    std::optional<size_t> _countedBoard; // that the last modules are on
    physloc_t _slot = BMC_physloc_NULL;  // where they say that it is
    size_t _modules = 0;                 // found there
    int _total = 0;                      // MB
};

void Inventory::addBoard(SDR_other_t const& record)
{
    InventoryRecord const fru(_bmc, record.fruId);
    if (!isAnswered(fru.error()))
        return;
    if (textOf(fru->productName).empty())
        _logger.warn("Unable to read (%s) Memory Riser FRU product name to determine number of DIMM sockets.",
                     record.name.c_str());
    auto const slot = ofKind(record.location, slotOfBoard);
    _board = boardAt(slot, _boards, _logger);
    if (slot.bytes[3] != none && _boardsHaveNumbers)
        _boards[*_board].data.hostingBoard = false;
}

void Inventory::beginBoard(physloc_t const& module)
{
    constexpr size_t blade = 4;
    auto slot = ofKind(module, slotOfBoard);
    slot.bytes[1] = slot.bytes[2] = none;
    if (!_boardsHaveNumbers)
        slot.bytes[3] = none;
    else if (_bmc.isBlade)
        enclose(_boards, blade, slot.bytes[blade]);
    _board = boardOf(module, slot);
    _slot = slot;
}

// The firmware may have put the modules of several processors on one board.
size_t Inventory::boardOf(physloc_t const& module, physloc_t const& slot)
{
    auto const socket = ofKind(module, socketOfModule);
    auto const found = std::ranges::find_if(_boards, [&](auto const& board) {
        return std::ranges::count(board.sockets, socket, &memoryModuleData::slotLocation) != 0;
    });
    return found != _boards.end() ? found - _boards.begin() : boardAt(slot, _boards, _logger, foundByModule);
}

void Inventory::addModule(SDR_other_t const& record)
{
    auto const differs = [&](size_t byte) { return record.location.bytes[byte] != _slot.bytes[byte]; };
    if (_boards.empty() || differs(4) || (differs(3) && _boardsHaveNumbers))
        beginBoard(record.location);
    if (_countedBoard != _board) {
        _countedBoard = _board;
        _modules = 0;
        _total = 0;
    }
    ++_modules;
    if (!_board)
        return;
    InventoryRecord const fru(_bmc, record.fruId);
    if (!isAnswered(fru.error()))
        return;
    if (fru.error())
        _logger.error("Attempting to parse FRU %s despite error (%s). Memory module info may be incorrect",
                      record.name.c_str(), BMC_strerror(fru.error()));

    auto const name = ZMV::validText(record.name);
    auto& socket = socketAt(ofKind(record.location, socketOfModule), _boards[*_board], name, _logger);
    auto const facts = factsOf(*fru);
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
    _total += facts.megabytes;
    if (_firmwareKnowsModules)
        return;
    socket.bankLabel = name;
    if (facts.totalWidth)
        socket.totalWidth = facts.totalWidth;
    if (facts.megabytes)
        putModule(socket, facts.megabytes);
}

// The last board, whose modules have been counted now.
void Inventory::finish()
{
    if (_modules == 0)
        return;
    if (!_countedBoard) {
        _logger.warn(
            "found FRU or Memory Board at %s\nwhich did not match any of the %zu SMBIOS reported memory board(s)",
            readable(_slot).c_str(), _boards.size());
        return;
    }
    auto& board = _boards[*_countedBoard];
    if (_modules < board.sockets.size())
        _logger.info("SMBIOS reported %zu sockets per board, but FRUs verified %zu.", board.sockets.size(), _modules);
    board.data.hostingBoard = _slot.bytes[3] == none;
    board.data.availableMemory = board.data.totalMemory = _total;
}

} // namespace

int takeBmcFailures()
{
    return failures.exchange(0);
}

void completeFromBmc(MemoryBoards& boards, BMC_t& bmc, Logger const& logger)
{
    if (isCellular(bmc)) {
        for (auto const& cell : cellsOf(bmc, logger))
            addCell(cell, boards, logger);
        return;
    }
    Inventory inventory(boards, bmc, logger);
    for (auto const& record : bmc.others) {
        if (record.recordType == inventoryLocator && record.entityId == boardEntity)
            inventory.addBoard(record);
        else if (record.recordType == inventoryLocator && record.entityId == moduleEntity)
            inventory.addModule(record);
    }
    inventory.finish();
}

uint64_t memoryFromBmc(BMC_t& bmc, Logger const& logger)
{
    uint64_t total = 0;
    if (isCellular(bmc)) {
        for (auto const& cell : cellsOf(bmc, logger))
            forEachSocket(cell, [&](auto const& dimm) { total += megabytes(dimm); });
    }
    for (auto const& record : bmc.others) {
        if (record.recordType != inventoryLocator || record.entityId != moduleEntity)
            continue;
        if (isCellular(bmc))
            logger.warn("DIMM FRU[%s] found on cellular platform OSMemoryMRA may be incorrect", record.name.c_str());
        InventoryRecord const fru(bmc, record.fruId);
        if (!isAnswered(fru.error()))
            continue;
        if (fru->memoryKind == older || fru->memoryKind == ddr3)
            total += fru->memorySize >> 20;
        else
            logger.error("FRU [%s]: unexpected memory FRU type %d. Total Memory size may be incorrect.",
                         record.name.c_str(), fru->memoryKind);
    }
    return total;
}
