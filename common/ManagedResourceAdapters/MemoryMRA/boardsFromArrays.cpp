/*
 * Builds the list of boards by walking through the arrays of system memory and, for each array,
 * the devices that refer to its handle. locate() determines where a device is, from its location
 * record or else from its locator text, and socketOf() turns the device into a socket of the board
 * at that place. The current places and the fallback board number live across all iterations, so
 * the result depends on the order of the SMBIOS records.
 */
#include "boards.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr uint8_t none = 0xFF;

using Number = std::optional<unsigned int>;

// Only the numbers that occur in the matching form are set; the others stay empty.
struct Locator {
    Number board;
    Number processor;
    Number cell; // or blade
    Number socket;
};

// The texts in which firmwares tell where a module is, with the meanings of their numbers.
struct Form {
    // The members in `numbers` must have the same order as the conversions in `format`. There can
    // be at most three, because parse() reads into three variables.
    char const* format;
    std::vector<Number Locator::*> numbers;
};
std::vector<Form> const forms = {
    {"DIMM %2X", {&Locator::socket}},
    {"Board %u, DIMM %2X", {&Locator::board, &Locator::socket}},
    {"BOARD %u, DIMM %2X", {&Locator::board, &Locator::socket}},
    {"CPU %u, Riser %u, Slot %3X", {&Locator::processor, &Locator::board, &Locator::socket}},
    {"Riser %u, CPU %u,Slot %3X", {&Locator::board, &Locator::processor, &Locator::socket}},
    {"Blade %u, CPU %u, Slot %3X", {&Locator::cell, &Locator::processor, &Locator::socket}},
    {"Cell %u Dimm %2X", {&Locator::cell, &Locator::socket}},
};

std::optional<Locator> parse(std::string const& text)
{
    for (auto const& [format, numbers] : forms) {
        unsigned int read[3] = {};
        // A partial match is rejected: "Board 1" gives one number where two are expected. Text
        // after the last number isn't checked.
        if (std::sscanf(text.c_str(), format, &read[0], &read[1], &read[2]) != std::ssize(numbers))
            continue;
        Locator locator;
        for (size_t i = 0; i < numbers.size(); ++i)
            locator.*numbers[i] = read[i];
        return locator;
    }
    return std::nullopt;
}

// The places of a module and of the board it is on.
struct Places {
    physloc_t module = BMC_physloc_NULL;
    physloc_t board = BMC_physloc_NULL;
};

std::optional<Places> placesFromTexts(DmiMemoryDevice const& device, unsigned int boardIndex)
{
    auto const locator = parse(device.deviceLocator);
    if (!locator)
        return std::nullopt;
    Places places;
    auto& bytes = places.module.bytes;
    // Each form contains a socket number, so this value exists whenever parse() succeeds.
    auto const socket = *locator->socket;
    if (locator->cell)
        bytes[4] = *locator->cell;
    else
        bytes[3] = locator->board.value_or(boardIndex);
    bytes[0] = 0x7A;
    // The board's location is copied before the socket bytes are written. Otherwise, each module
    // would seem to be on a board of its own.
    places.board = places.module;
    bytes[0] = 0x79;
    if (locator->processor) {
        // Three digits: the last one stands by itself.
        bytes[2] = socket >> 4;
        // For "Slot 10A", the number is 0x10A, so byte 2 becomes 0x10 and byte 1 becomes 0x0A.
        bytes[1] = socket & 0x0F;
        // Byte 3 is free here because the blade number is in byte 4. It now differs between module
        // and board, which socketOf() uses to recognize a processor number.
        if (locator->cell)
            bytes[3] = *locator->processor;
    } else if (locator->cell) {
        unsigned int lastDigit = 0;
        if (std::sscanf(device.bankLocator.c_str(), "%X", &lastDigit) != 1)
            return std::nullopt;
        // For "Cell 0 Dimm 1" with the bank locator "A", this is 1 * 16 + 10 = 0x1A.
        bytes[2] = socket * 16 + lastDigit;
    } else {
        bytes[2] = socket;
    }
    return places;
}

// A module that neither a record nor a text places is where the one before it is.
void locate(Places& places, DmiMemoryDevice const& device, std::vector<DmiVRTDIMMLocation*> const& locations,
            unsigned int boardIndex, Logger const& logger)
{
    if (auto const* location = findRecord(locations, &DmiVRTDIMMLocation::type17Handle, device.handle)) {
        uint8_t const board = location->boardNumber == none ? 0 : location->boardNumber;
        places = {moduleSocket(board, location->dimmNumber), boardSlot(board)};
    } else if (locations.empty() && !device.deviceLocator.empty()) {
        auto const found = placesFromTexts(device, boardIndex);
        if (!found)
            logger.warn("Error in parsing SMBIOS Memory Module Locator: %s", device.deviceLocator.c_str());
        // If parsing fails, the places are reset, so that the module doesn't inherit those of the
        // previous one.
        places = found.value_or(Places());
    }
}

memoryModuleData socketOf(DmiMemoryDevice const& device, DmiMemoryDeviceMappedAddress const* address,
                          Places const& places)
{
    constexpr uint8_t other = 1, ddr3 = 24;
    constexpr uint16_t synchronous = 0x80;
    memoryModuleData socket;
    socket.slotLocation = places.module;
    socket.bankLabel = device.deviceLocator + device.bankLocator;
    insertModule(socket, device, address, nullptr);
    // An empty socket stays in the list, with its location and label.
    if (!socket.capacity)
        return socket;
    socket.partNumber = device.partNumber;
    if (device.memoryType == other && device.memoryTypeDetails & synchronous)
        socket.memoryType = ddr3;
    if (places.module.bytes[3] != places.board.bytes[3] && socket.bankLabel.find("CPU") != std::string::npos)
        socket.processor = places.module.bytes[3];
    return socket;
}

} // namespace

MemoryBoards boardsFromArrays(SmBios const& firmware, Logger const& logger)
{
    constexpr uint8_t systemMemory = 3;
    auto const arrays = firmware.getAll<DmiPhysMemoryArray>();
    auto const devices = firmware.getAll<DmiMemoryDevice>();
    auto const addresses = firmware.getAll<DmiMemoryDeviceMappedAddress>();
    auto const locations = firmware.getAll<DmiVRTDIMMLocation>();

    MemoryBoards boards;
    Places places;
    size_t boardIndex = 0; // of a board whose number nobody tells
    for (size_t i = 0; i < arrays.size(); ++i) {
        if (arrays[i]->use != systemMemory)
            continue;
        // The number follows the index among all arrays, including skipped ones, and never
        // decreases. If array 0 has another use, array 1 starts with at least 1.
        boardIndex = std::max(boardIndex, i);
        for (auto const* device : devices) {
            if (device->physMemoryArrayHandle != arrays[i]->handle)
                continue;
            locate(places, *device, locations, boardIndex, logger);
            // This and the number of boards must be determined before boardAt(), which may add a
            // board.
            bool const hasPlacedBoard = !boards.empty() && boards.back().data.slotLocation != BMC_physloc_NULL;
            auto const known = boards.size();
            auto& board = boardAt(places.board, boards);
            // Moves the fallback number on when a further board appears. For example, if the list
            // grows from one placed board to two while the number is 0, it becomes 1.
            if (boards.size() > known && hasPlacedBoard && boardIndex < known)
                ++boardIndex;
            auto const* address = findRecord(addresses, &DmiMemoryDeviceMappedAddress::memDeviceHandle, device->handle);
            board.sockets.push_back(socketOf(*device, address, places));
        }
    }
    return boards;
}
