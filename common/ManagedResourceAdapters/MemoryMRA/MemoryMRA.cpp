#include "MemoryMRA.h"

#include "ResMemory.h"
#include "boards.h"

#include <algorithm>
#include <atomic>
#include <sys/utsname.h>
#include <utility>

namespace {

// memoryMRA_LoadMRI() creates this object, and memoryMRA_UnloadMRI() deletes it. The object isn't deleted at the end of
// the process, because its destructor waits for the hardware, which may hang.
auto& resMemory = *new std::unique_ptr<ResMemory>;
std::unique_ptr<BmcInventory> bmcInventory; // only used on non-x86 servers
std::atomic<int> boardNumbering = 0;        // 0: the boards don't belong to processors

// Returns the state of the memory that the server's ROM has reported. Returns null if this state is not available, for
// example because memoryMRA_LoadMRI() hasn't been called.
std::shared_ptr<MemoryModel const> getRomModel()
{
    return resMemory ? resMemory->getModel() : nullptr;
}

// Returns whether the server has an x86 processor. Also returns true if the type of the processor is unknown.
bool isX86()
{
    utsname systemName = {};
    host::getSystemName(systemName);
    std::string_view const machine = systemName.machine;
    return machine.empty() || machine.starts_with("x86_64") || machine.starts_with("i386") ||
           machine.starts_with("i686");
}

// Returns the memory boards and modules that the BMC reports. Between memoryMRA_LoadMRI() and memoryMRA_UnloadMRI(),
// at most the first call reads the BMC. If some data is missing then, gIsMemoryUpdated() reads it later. At all other
// times, each call reads the BMC again.
BmcInventory const& getBmcInventory(Logger const& logger)
{
    if (!bmcInventory || !resMemory)
        bmcInventory = std::make_unique<BmcInventory>(logger);
    return *bmcInventory;
}

MemoryBoards readBoards(Logger const& logger)
{
    if (auto const model = getRomModel()) {
        boardNumbering = static_cast<int>(model->layout);
        return makeBoardsFromModel(*model);
    }
    SmBios smbios(logger);
    smbios.scan();
    MemoryBoards boards;
    if (isX86()) {
        boardNumbering = usesProcessorNumbers(smbios);
        boards = makeBoardsOfX86Server(smbios);
    } else {
        boards = makeBoardsOfNonX86Server(smbios, logger);
        addBmcData(boards, getBmcInventory(logger), logger);
    }
    updateBoardSizes(boards);
    return boards;
}

std::vector<MemoryMRAMemBoardSlotObject> makeDataObjects(MemoryBoards const& boards)
{
    std::vector<MemoryMRAMemBoardSlotObject> objects;
    for (auto const& board : boards) {
        auto& object = objects.emplace_back(board.data);
        object.memModuleSlots = {board.sockets.begin(), board.sockets.end()};
    }
    return objects;
}

OsMemoryData makeHealthySystemMemory(uint64_t size, uint64_t endingAddress)
{
    return {.size = size, .endingAddress = endingAddress, .status = makeStatus("System memory", 5, {{2, "OK"}})};
}

MemoryStatus makeUnknownMemoryStatus()
{
    return makeStatus("System memory", 0, {{0, "Unknown"}});
}

OsMemoryData summarizeMemoryModel(MemoryModel const& model)
{
    uint64_t size = 0;
    bool isDegraded = false;
    bool isUnknown = false;
    for (auto const& [number, unit] : model.units) {
        size += uint64_t{unit.total} << 20;
        for (auto const& [socketNumber, socket] : unit.sockets) {
            isDegraded |= socket.hasFaultyModule();
            isUnknown |= socket.hasModuleInUnknownState();
        }
    }
    auto memory = makeHealthySystemMemory(size, (size - 1) >> 10);
    if (isDegraded)
        memory.status = makeStatus("System memory", 10, {{3, "Degraded"}});
    else if (isUnknown)
        memory.status = makeUnknownMemoryStatus();
    return memory;
}

uint64_t getMemorySizeFromSmbios(SmBios const& smbios)
{
    constexpr uint8_t systemMemory = 3;
    auto const arrays = smbios.getAll<DmiPhysMemoryArray>();
    auto const devices = smbios.getAll<DmiMemoryDevice>();
    uint64_t size = 0;
    for (auto const* device : devices) {
        auto const* array = findRecord(arrays, &DmiPhysMemoryArray::handle, device->physMemoryArrayHandle);
        if (array && array->use == systemMemory)
            size += device->getBytes();
    }
    return size;
}

// Makes the record of the system memory of a non-x86 server. If the SMBIOS tables list no memory, the status is unknown
// until the inventory records of all boards and modules have been read.
OsMemoryData makeMemoryFromBmc(BmcInventory const& inventory, uint64_t bytesFromSmbios)
{
    auto const bytesFromBmc = getTotalMegabytes(inventory) << 20;
    auto const size = bytesFromBmc ? bytesFromBmc : bytesFromSmbios;
    auto memory = makeHealthySystemMemory(size, size >> 10);
    bool const hasUnreadPart =
        std::ranges::any_of(inventory.getParts(), [](auto const& part) { return part.attributes.needsRetry(); });
    if (hasUnreadPart && bytesFromSmbios == 0)
        memory.status = makeUnknownMemoryStatus();
    return memory;
}

std::vector<MemoryMRAOsMemoryObject> readOsMemory(Logger const& logger)
{
    if (auto const model = getRomModel())
        return {MemoryMRAOsMemoryObject(summarizeMemoryModel(*model))};
    SmBios smbios(logger);
    bool const isReadable = smbios.scan() == 0;
    auto const size = getMemorySizeFromSmbios(smbios);
    if (auto const* const inventory = isX86() ? nullptr : &getBmcInventory(logger); inventory && inventory->isBmcOpen())
        return {MemoryMRAOsMemoryObject(makeMemoryFromBmc(*inventory, size))};
    if (!isReadable)
        return {};
    return {MemoryMRAOsMemoryObject(makeHealthySystemMemory(size, ((size >> 20) - 1) << 10))};
}

// Returns the value of the CIM property TypeOfSet for a memory mode. CIM has no values for the modes advancedEcc and
// lockstep, so the result for these modes is 1, which means "other".
unsigned short toTypeOfSet(MemoryMode mode)
{
    switch (mode) {
    case MemoryMode::advancedEcc:
    case MemoryMode::lockstep: return 1;
    case MemoryMode::mirrored: return 3;
    case MemoryMode::onlineSpare: return 4;
    default: return 0;
    }
}

std::string getModeName(MemoryMode mode)
{
    return mode == MemoryMode::lockstep ? "Lockstep" : GetLMGModeStringFromTOS(toTypeOfSet(mode));
}

std::vector<MemoryMRARedundancySetObject> readRedundancySets()
{
    auto const model = getRomModel();
    if (!model)
        return {};
    MemoryRedundancyData set;
    for (auto const& [number, unit] : model->units) {
        set.availableMemory += unit.available;
        set.totalMemory += unit.total;
    }
    set.operatingSpeed = model->operatingSpeed;
    set.operatingVoltage = model->operatingVoltage;

    auto const capabilities = model->capabilities.lastKnown().value_or(MemoryModel::Capabilities());
    set.configurationsAvailable = {getModeName(MemoryMode::advancedEcc)};
    for (auto const& [isAvailable, mode] : {std::pair(capabilities.onlineSpare, MemoryMode::onlineSpare),
                                            std::pair(capabilities.mirrored, MemoryMode::mirrored),
                                            std::pair(capabilities.lockstep, MemoryMode::lockstep)}) {
        if (isAvailable)
            set.configurationsAvailable.push_back(getModeName(mode));
    }
    auto const currentMode = model->currentMode.lastKnown().value_or(MemoryMode::none);
    set.targetConfiguration = getModeName(model->configuredMode.lastKnown().value_or(currentMode));

    auto const activeMode = model->redundancy ? model->redundancy->mode : MemoryMode::none;
    set.currentConfiguration = getModeName(activeMode);
    set.typeOfSet = {toTypeOfSet(activeMode)};
    if (toTypeOfSet(activeMode) == 1)
        set.otherTypeOfSet = {getModeName(activeMode)};
    bool const isUnknown = model->redundancy && model->redundancy->isIntact && !model->redundancyStatus.isKnown();
    if (model->redundancy && !isUnknown)
        set.redundancyStatus = model->redundancy->isIntact ? 2 : 3;
    return {MemoryMRARedundancySetObject(set)};
}

} // namespace

int MemoryMRAMemModuleSlotObject::getSocketNumber(unsigned short& out) const
{
    auto const& bytes = _record.slotLocation.bytes;
    // If the socket number has three hexadecimal digits, byte 2 contains the first two digits, and byte 1 contains the
    // last digit. Otherwise, byte 2 contains the complete number.
    return copyIfAvailable(hasLocation(), bytes[1] == 0xFF ? bytes[2] : bytes[2] * 16 + bytes[1], out);
}

MemoryBoardSlotMRA::MemoryBoardSlotMRA(Logger const& logger)
    : MemoryMRA(makeDataObjects(readBoards(makeClassLogger(logger, "MemoryBoardSlotMRA"))))
{
}

MemoryOsMemoryMRA::MemoryOsMemoryMRA(Logger const& logger)
    : MemoryMRA(readOsMemory(makeClassLogger(logger, "MemoryOsMemoryMRA")))
{
}

MemoryRedundancySetMRA::MemoryRedundancySetMRA(Logger const&) : MemoryMRA(readRedundancySets()) {}

unsigned char memoryMRA_LoadMRI()
{
    resMemory = std::make_unique<ResMemory>(Logger("MemoryMRA"));
    return 0;
}

void memoryMRA_UnloadMRI()
{
    resMemory.reset();
    bmcInventory.reset();
}

bool gIsMemoryUpdated()
{
    if (!resMemory)
        return false;
    bool const hadFirmwareTables = resMemory->hasFirmwareTables();
    if (!hadFirmwareTables)
        memoryMRA_LoadMRI();
    bool const hasNewBmcData = bmcInventory && bmcInventory->readMissingData();
    return resMemory->hasFirmwareTables() != hadFirmwareTables || resMemory->MemoryEventOccured() || hasNewBmcData;
}

bool gIsMemoryHanging()
{
    return resMemory && resMemory->isHanging();
}

bool gSystemIsLMG()
{
    return getRomModel() != nullptr;
}

int gMem_UseProcessorNumbers()
{
    return boardNumbering;
}

bool gIs_QB20_QB40()
{
    return bmcInventory && bmcInventory->isBmcOpen() && bmcInventory->isOneOfProducts({0x1201, 0x1202});
}

std::string GetLMGModeStringFromTOS(unsigned short typeOfSet)
{
    switch (typeOfSet) {
    case 1: return "Advanced ECC";
    case 2: return "RAID";
    case 3: return "Mirrored";
    case 4: return "Online Spare";
    default: return "Unknown";
    }
}
