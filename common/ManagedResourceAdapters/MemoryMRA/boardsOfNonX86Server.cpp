#include "boards.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr uint8_t notSet = 0xFF;

using OptionalNumber = std::optional<unsigned int>;

// The numbers in a string that describes the location of a memory module, for example "Board 1, DIMM 2A".
struct Locator {
    OptionalNumber board;
    OptionalNumber processor;
    OptionalNumber cell; // the number of a cell or blade
    OptionalNumber socket;
};

struct LocatorFormat {
    char const* format;                             // for sscanf
    std::vector<OptionalNumber Locator::*> numbers; // where to store the numbers, in the order of the format
};
std::vector<LocatorFormat> const locatorFormats = {
    {"DIMM %2X", {&Locator::socket}},
    {"Board %u, DIMM %2X", {&Locator::board, &Locator::socket}},
    {"BOARD %u, DIMM %2X", {&Locator::board, &Locator::socket}},
    {"CPU %u, Riser %u, Slot %3X", {&Locator::processor, &Locator::board, &Locator::socket}},
    {"Riser %u, CPU %u,Slot %3X", {&Locator::board, &Locator::processor, &Locator::socket}},
    {"Blade %u, CPU %u, Slot %3X", {&Locator::cell, &Locator::processor, &Locator::socket}},
    {"Cell %u Dimm %2X", {&Locator::cell, &Locator::socket}},
};

std::optional<Locator> parseLocator(std::string const& text)
{
    for (auto const& [format, numbers] : locatorFormats) {
        unsigned int values[3] = {};
        if (std::sscanf(text.c_str(), format, &values[0], &values[1], &values[2]) != std::ssize(numbers))
            continue;
        Locator locator;
        for (size_t i = 0; i < numbers.size(); ++i)
            locator.*numbers[i] = values[i];
        return locator;
    }
    return std::nullopt;
}

// The locations of a memory module and of the board into which it is plugged.
struct ModuleLocations {
    physloc_t module = BMC_physloc_NULL;
    physloc_t board = BMC_physloc_NULL;
};

// Determines the locations of a memory module and its board from the strings in the module's SMBIOS record. Returns
// std::nullopt if the strings have an unknown format. If they contain no number of a board, cell or blade, the board
// gets the number defaultBoardNumber.
std::optional<ModuleLocations> parseLocations(DmiMemoryDevice const& device, unsigned int defaultBoardNumber)
{
    auto const locator = parseLocator(device.deviceLocator);
    if (!locator)
        return std::nullopt;
    ModuleLocations locations;
    auto& bytes = locations.module.bytes;
    auto const socket = *locator->socket;
    if (locator->cell)
        bytes[4] = *locator->cell;
    else
        bytes[3] = locator->board.value_or(defaultBoardNumber);
    bytes[0] = 0x7A;
    locations.board = locations.module;
    bytes[0] = 0x79;
    if (locator->processor) {
        // The socket number has up to three hexadecimal digits. Byte 2 contains the first two digits, and byte 1
        // contains the last digit.
        bytes[2] = socket >> 4;
        bytes[1] = socket & 0x0F;
        if (locator->cell)
            bytes[3] = *locator->processor;
    } else if (locator->cell) {
        unsigned int lastDigit = 0;
        if (std::sscanf(device.bankLocator.c_str(), "%X", &lastDigit) != 1)
            return std::nullopt;
        bytes[2] = socket * 16 + lastDigit;
    } else {
        bytes[2] = socket;
    }
    return locations;
}

// Sets `locations` to the locations of a memory module and its board:
// - If the module has a location record, the locations come from this record.
// - If no module has a location record, the locations come from the strings in the module's SMBIOS record. If these
//   strings can't be parsed, the locations become unknown.
// - If only other modules have location records, or if no module has one and the locator string is empty, `locations`
//   stays unchanged. The module then gets the locations of the previous module.
void updateLocations(ModuleLocations& locations, DmiMemoryDevice const& device,
                     std::vector<DmiVRTDIMMLocation*> const& locationRecords, unsigned int defaultBoardNumber,
                     Logger const& logger)
{
    if (auto const* location = findRecord(locationRecords, &DmiVRTDIMMLocation::type17Handle, device.handle)) {
        uint8_t const board = location->boardNumber == notSet ? 0 : location->boardNumber;
        locations = {makeSocketLocation(board, location->dimmNumber), makeBoardSlotLocation(board)};
    } else if (locationRecords.empty() && !device.deviceLocator.empty()) {
        auto const parsed = parseLocations(device, defaultBoardNumber);
        if (!parsed)
            logger.warn("Error in parsing SMBIOS Memory Module Locator: %s", device.deviceLocator.c_str());
        locations = parsed.value_or(ModuleLocations());
    }
}

MemoryModuleData makeSocket(DmiMemoryDevice const& device, DmiMemoryDeviceMappedAddress const* address,
                            ModuleLocations const& locations)
{
    constexpr uint8_t otherType = 1, cimDdr3 = 24;
    constexpr uint16_t synchronous = 0x80;
    MemoryModuleData socket;
    socket.slotLocation = locations.module;
    socket.bankLabel = device.deviceLocator + device.bankLocator;
    addModuleData(socket, device, address, nullptr);
    if (!socket.capacity)
        return socket;
    socket.partNumber = device.partNumber;
    if (device.memoryType == otherType && device.memoryTypeDetails & synchronous)
        socket.memoryType = cimDdr3;
    if (locations.module.bytes[3] != locations.board.bytes[3] && socket.bankLabel.find("CPU") != std::string::npos)
        socket.processor = locations.module.bytes[3];
    return socket;
}

} // namespace

MemoryBoards makeBoardsOfNonX86Server(SmBios const& smbios, Logger const& logger)
{
    constexpr uint8_t systemMemory = 3;
    auto const arrays = smbios.getAll<DmiPhysMemoryArray>();
    auto const devices = smbios.getAll<DmiMemoryDevice>();
    auto const addresses = smbios.getAll<DmiMemoryDeviceMappedAddress>();
    auto const locationRecords = smbios.getAll<DmiVRTDIMMLocation>();

    MemoryBoards boards;
    ModuleLocations locations;
    size_t defaultBoardNumber = 0; // used for modules whose SMBIOS record contains no board number
    for (size_t i = 0; i < arrays.size(); ++i) {
        if (arrays[i]->use != systemMemory)
            continue;
        defaultBoardNumber = std::max(defaultBoardNumber, i);
        for (auto const* device : devices) {
            if (device->physMemoryArrayHandle != arrays[i]->handle)
                continue;
            updateLocations(locations, *device, locationRecords, defaultBoardNumber, logger);
            bool const hasBoardWithLocation = !boards.empty() && boards.back().data.slotLocation != BMC_physloc_NULL;
            auto const previousCount = boards.size();
            auto& board = findOrAddBoard(locations.board, boards);
            if (boards.size() > previousCount && hasBoardWithLocation && defaultBoardNumber < previousCount)
                ++defaultBoardNumber;
            auto const* address = findRecord(addresses, &DmiMemoryDeviceMappedAddress::memDeviceHandle, device->handle);
            board.sockets.push_back(makeSocket(*device, address, locations));
        }
    }
    return boards;
}
