// Uses random data as the SMBIOS tables, and as the responses of the ROM and of the BMC about the memory. The tables of
// a simulated server are a good first input. If the files of this server are in the folder $ROOT, run:
// cp $ROOT/sys/firmware/dmi/tables/DMI corpus && memory_fuzz corpus
#include "ZMVSettings.h"
#include "boards.h"
#include "modelling.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <span>
#include <sys/mman.h>
#include <unistd.h>

namespace {

// The random data that has not been used yet. Responses are taken from the end of the data, because the SMBIOS tables
// are at its beginning.
std::span<uint8_t const> unusedInput;

template <class Value>
Value takeRandomValue()
{
    Value value = {};
    auto const size = std::min(sizeof value, unusedInput.size());
    std::memcpy(&value, unusedInput.last(size).data(), size);
    unusedInput = unusedInput.first(unusedInput.size() - size);
    return value;
}

// Replaces the content of a memory file, and returns the path at which the file can be opened.
std::string writeToMemoryFile(int file, std::span<uint8_t const> bytes)
{
    if (ftruncate(file, 0) != 0 || pwrite(file, bytes.data(), bytes.size(), 0) != std::ssize(bytes))
        std::abort();
    return "/proc/self/fd/" + std::to_string(file);
}

std::span<uint8_t const> table;

} // namespace

// The following functions replace the functions of the same names in host.h and in the BMC library.
namespace host {

std::string resolvePath(std::string const& name)
{
    static int const tableFile = memfd_create("DMI", 0);
    static int const entryPointFile = memfd_create("entryPoint", 0);
    if (name.ends_with("DMI"))
        return writeToMemoryFile(tableFile, table);
    uint8_t entryPoint[24] = {'_', 'S', 'M', '3', '_', 0, sizeof entryPoint, 3, 0, 0, 0, 0, 0xFF, 0xFF, 0xFF};
    entryPoint[5] = -std::accumulate(std::begin(entryPoint), std::end(entryPoint), uint8_t{0});
    return name.ends_with("entry_point") ? writeToMemoryFile(entryPointFile, entryPoint) : "/dev/null";
}

int callRom(int, RomRegisters& registers)
{
    registers = takeRandomValue<RomRegisters>();
    registers.flags = takeRandomValue<uint8_t>() % 8 == 0; // 1 means that the call has failed
    return 0;
}

} // namespace host

int BMC_open(BMC_t* bmc, int, int)
{
    *bmc = {.manufacturerId = ZMV::settings::ipmiManufacturer,
            .productId = takeRandomValue<uint8_t>() % 2 ? uint16_t{0x1000} : uint16_t{0},
            .isBlade = takeRandomValue<uint8_t>() % 2 != 0};
    for (uint8_t const entity : {0x08, 0x20, 0x20, 0x20, 0x08, 0x20})
        bmc->others.push_back({.recordType = 0x11, .entityId = entity, .location = takeRandomValue<physloc_t>()});
    return 0;
}

int BMC_FRU_read(BMC_t*, int, int, FRU_t* fru)
{
    *fru = takeRandomValue<FRU_t>();
    return takeRandomValue<uint8_t>() % 2 ? BMC_FRU_PARSEABLE : 0;
}

int BMC_CellInfo_get(BMC_t*, int, BMC_cellinfo_t* info)
{
    *info = takeRandomValue<BMC_cellinfo_t>();
    return 0;
}

int BMC_property_get(BMC_t*, int, int, int, int, void*)
{
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(uint8_t const* data, size_t size)
{
    table = unusedInput = {data, size};
    Logger const logger;
    SmBios firmware(logger);
    if (firmware.scan() != 0)
        return 0;

    RomDevice rom;
    auto model = createMemoryModel(firmware, takeRandomValue<uint8_t>() % 2);
    PolledValue<bool> events;
    updateFromRom(model, rom, events, logger);
    events.update(true);
    for (auto& [number, unit] : model.units) {
        for (auto& [socketNumber, socket] : unit.sockets)
            socket.spd.resize(takeRandomValue<uint8_t>() % 2 * 256);
    }
    for (int i = 0; i < 4; ++i) {
        if (auto event = rom.takeEvent()) {
            // Reduce the random numbers. Otherwise, most events would not refer to existing boards and modules.
            event->code %= 9;
            event->subCode %= 5;
            event->board %= 4;
            event->module %= 8;
            applyEvent(*event, model, rom);
        }
        updateFromRom(model, rom, events, logger);
        makeBoardsFromModel(model);
    }

    makeBoardsOfX86Server(firmware);
    auto boards = makeBoardsOfNonX86Server(firmware, logger);
    BmcInventory const inventory(logger);
    addBmcData(boards, inventory, logger);
    updateBoardSizes(boards);
    getTotalMegabytes(inventory);
    return 0;
}
