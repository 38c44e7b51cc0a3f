#include "MemoryMRA.h"

#include "ResMemory.h"
#include "boards.h"

#include <algorithm>
#include <atomic>
#include <sys/utsname.h>
#include <utility>

namespace {

std::unique_ptr<ResMemory> resMemory;
std::unique_ptr<BmcInventory> lastInventory; // of a server that needs one
std::atomic<int> processorNumbering = 0;

// What the ROM knows; null when it can't be asked.
std::shared_ptr<MemoryModel const> currentModel()
{
    return resMemory ? resMemory->getModel() : nullptr;
}

// As any server that doesn't tell otherwise.
bool isX86()
{
    utsname names = {};
    host::getSystemName(names);
    std::string_view const machine = names.machine;
    return machine.empty() || machine.starts_with("x86_64") || machine.starts_with("i386") ||
           machine.starts_with("i686");
}

// What the BMC has told so far. Nobody else asks for the rest unless the library is loaded: then it is asked anew.
BmcInventory const& bmcInventory(Logger const& logger)
{
    if (!lastInventory || !resMemory)
        lastInventory = std::make_unique<BmcInventory>(logger);
    return *lastInventory;
}

MemoryBoards readBoards(Logger const& logger)
{
    if (auto const model = currentModel()) {
        processorNumbering = static_cast<int>(model->layout);
        return boardsFromRom(*model);
    }
    SmBios firmware(logger);
    firmware.scan();
    MemoryBoards boards;
    if (isX86()) {
        processorNumbering = areOnProcessors(firmware);
        boards = boardsFromLocations(firmware);
    } else {
        boards = boardsFromArrays(firmware, logger);
        completeFromBmc(boards, bmcInventory(logger), logger);
    }
    addUp(boards);
    return boards;
}

std::vector<MemoryMRAMemBoardSlotObject> toObjects(MemoryBoards const& boards)
{
    std::vector<MemoryMRAMemBoardSlotObject> objects;
    for (auto const& board : boards) {
        auto& object = objects.emplace_back(board.data);
        object.memModuleSlots = {board.sockets.begin(), board.sockets.end()};
    }
    return objects;
}

osMemoryData systemMemory(uint64_t size, uint64_t endingAddress)
{
    return {.size = size, .endingAddress = endingAddress, .status = makeStatus("System memory", 5, {{2, "OK"}})};
}

memoryStatus unknownMemory()
{
    return makeStatus("System memory", 0, {{0, "Unknown"}});
}

osMemoryData memoryFromRom(MemoryModel const& model)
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
    auto memory = systemMemory(size, (size - 1) >> 10);
    if (isDegraded)
        memory.status = makeStatus("System memory", 10, {{3, "Degraded"}});
    else if (isUnknown)
        memory.status = unknownMemory();
    return memory;
}

uint64_t memoryFromFirmware(SmBios const& firmware)
{
    constexpr uint8_t forSystem = 3;
    auto const arrays = firmware.getAll<DmiPhysMemoryArray>();
    auto const devices = firmware.getAll<DmiMemoryDevice>();
    uint64_t size = 0;
    for (auto const* device : devices) {
        auto const* array = findRecord(arrays, &DmiPhysMemoryArray::handle, device->physMemoryArrayHandle);
        if (array && array->use == forSystem)
            size += device->getBytes();
    }
    return size;
}

// Modules that the firmware doesn't tell of are unknown until their records can be read.
osMemoryData memoryFromBmc(BmcInventory const& inventory, uint64_t sizeByFirmware)
{
    auto const known = megabytesFromBmc(inventory) << 20;
    auto const size = known ? known : sizeByFirmware;
    auto memory = systemMemory(size, size >> 10);
    bool const isUnread =
        std::ranges::any_of(inventory.parts(), [](auto const& part) { return part.facts.needsRetry(); });
    if (isUnread && sizeByFirmware == 0)
        memory.status = unknownMemory();
    return memory;
}

std::vector<MemoryMRAOsMemoryObject> readOsMemory(Logger const& logger)
{
    if (auto const model = currentModel())
        return {MemoryMRAOsMemoryObject(memoryFromRom(*model))};
    SmBios firmware(logger);
    bool const isReadable = firmware.scan() == 0;
    auto const size = memoryFromFirmware(firmware);
    if (auto const* const inventory = isX86() ? nullptr : &bmcInventory(logger); inventory && inventory->isOpen())
        return {MemoryMRAOsMemoryObject(memoryFromBmc(*inventory, size))};
    if (!isReadable)
        return {};
    return {MemoryMRAOsMemoryObject(systemMemory(size, ((size >> 20) - 1) << 10))};
}

// As CIM numbers types of redundancy; 1 stands for any that it doesn't know.
unsigned short typeOfSet(MemoryMode mode)
{
    switch (mode) {
    case MemoryMode::advancedEcc:
    case MemoryMode::lockstep: return 1;
    case MemoryMode::mirrored: return 3;
    case MemoryMode::onlineSpare: return 4;
    default: return 0;
    }
}

std::string nameOf(MemoryMode mode)
{
    return mode == MemoryMode::lockstep ? "Lockstep" : GetLMGModeStringFromTOS(typeOfSet(mode));
}

std::vector<MemoryMRARedundancySetObject> readRedundancySets()
{
    auto const model = currentModel();
    if (!model)
        return {};
    memoryRedundancyData set;
    for (auto const& [number, unit] : model->units) {
        set.availableMemory += unit.available;
        set.totalMemory += unit.total;
    }
    set.operatingSpeed = model->operatingSpeed;
    set.operatingVoltage = model->operatingVoltage;

    auto const capabilities = model->capabilities.lastKnown().value_or(MemoryModel::Capabilities());
    set.configurationsAvailable = {nameOf(MemoryMode::advancedEcc)};
    for (auto const& [isAvailable, mode] : {std::pair(capabilities.onlineSpare, MemoryMode::onlineSpare),
                                            std::pair(capabilities.mirrored, MemoryMode::mirrored),
                                            std::pair(capabilities.lockstep, MemoryMode::lockstep)}) {
        if (isAvailable)
            set.configurationsAvailable.push_back(nameOf(mode));
    }
    auto const current = model->currentMode.lastKnown().value_or(MemoryMode::none);
    set.targetConfiguration = nameOf(model->configuredMode.lastKnown().value_or(current));

    auto const inForce = model->redundancy ? model->redundancy->mode : MemoryMode::none;
    set.currentConfiguration = nameOf(inForce);
    set.typeOfSet = {typeOfSet(inForce)};
    if (typeOfSet(inForce) == 1)
        set.otherTypeOfSet = {nameOf(inForce)};
    bool const isUnknown = model->redundancy && model->redundancy->isIntact && !model->redundancyStatus.isKnown();
    if (model->redundancy && !isUnknown)
        set.redundancyStatus = model->redundancy->isIntact ? 2 : 3;
    return {MemoryMRARedundancySetObject(set)};
}

} // namespace

int MemoryMRAMemModuleSlotObject::getSocketNumber(unsigned short& out) const
{
    auto const& bytes = _record.slotLocation.bytes;
    // Three digits have the last one in a byte of its own.
    return copyIfAvailable(isPlaced(), bytes[1] == 0xFF ? bytes[2] : bytes[2] * 16 + bytes[1], out);
}

MemoryBoardSlotMRA::MemoryBoardSlotMRA(Logger const& logger)
    : MemoryMRA(toObjects(readBoards(makeClassLogger(logger, "MemoryBoardSlotMRA"))))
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
    lastInventory.reset();
}

bool gIsMemoryUpdated()
{
    if (!resMemory)
        return false;
    bool const hadFirmware = resMemory->hasFirmwareTables();
    if (!hadFirmware)
        memoryMRA_LoadMRI();
    bool const isTold = lastInventory && lastInventory->ask();
    return resMemory->hasFirmwareTables() != hadFirmware || resMemory->MemoryEventOccured() || isTold;
}

bool gSystemIsLMG()
{
    return currentModel() != nullptr;
}

int gMem_UseProcessorNumbers()
{
    return processorNumbering;
}

bool gIs_QB20_QB40()
{
    return lastInventory && lastInventory->isOpen() && lastInventory->isOwn({0x1201, 0x1202});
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
