/*
 * Builds the list of boards from the memory devices in the order of their SMBIOS records.
 * placeOf() finds the board or processor and the socket number of each device, and devices without
 * a place are left out. Location records are preferred; the locator text is parsed only if the
 * firmware has no such records at all. areOnProcessors() tells whether the board numbers can stand
 * for processors, and must use the same rule as placeOf().
 */
#include "boards.h"

#include <algorithm>
#include <sstream>

namespace {

constexpr uint8_t none = 0xFF;

struct Place {
    uint8_t board = 0; // or the processor
    uint8_t number = 0;
};

bool isOnProcessor(DmiVRTDIMMLocation const& location)
{
    // Processor 2 with board 0 or 0xFF counts as a place on the processor; with board 3, the board
    // number is used instead.
    return location.processorNumber != 0 && (location.boardNumber == 0 || location.boardNumber == none);
}

// "PROC 1 DIMM 3"
Place placeFromText(std::string const& locator)
{
    std::istringstream text(locator);
    std::string word;
    unsigned int board = 0;
    unsigned int number = 0;
    // "PROC 1 DIMM 3" gives board 1 and number 3. For an empty text, both numbers are 0.
    text >> word >> board >> word >> number;
    return {static_cast<uint8_t>(board), static_cast<uint8_t>(number)};
}

// Nothing for a device that is no memory of the system's, such as a flash chip.
std::optional<Place> placeOf(DmiMemoryDevice const& device, SmBios const& firmware)
{
    constexpr uint8_t systemMemory = 3;
    auto const locations = firmware.getAll<DmiVRTDIMMLocation>();
    if (locations.empty()) {
        auto const* array = findRecord(firmware.getAll<DmiPhysMemoryArray>(), &DmiPhysMemoryArray::handle,
                                       device.physMemoryArrayHandle);
        // A device is dropped only if its array is found and has another use. If the array can't
        // be found, the device is kept.
        return array && array->use != systemMemory ? std::nullopt : std::optional(placeFromText(device.deviceLocator));
    }
    auto const* location = findRecord(locations, &DmiVRTDIMMLocation::type17Handle, device.handle);
    if (!location)
        return std::nullopt;
    auto const board = location->boardNumber == none ? uint8_t{0} : location->boardNumber;
    return Place{isOnProcessor(*location) ? location->processorNumber : board, location->dimmNumber};
}

} // namespace

bool areOnProcessors(SmBios const& firmware)
{
    auto const locations = firmware.getAll<DmiVRTDIMMLocation>();
    // Without location records, the numbers come from texts like "PROC 1 DIMM 3", so they are
    // taken as processor numbers.
    return locations.empty() || std::ranges::any_of(locations, [](auto const* each) { return isOnProcessor(*each); });
}

MemoryBoards boardsFromLocations(SmBios const& firmware)
{
    auto const devices = firmware.getAll<DmiMemoryDevice>();
    auto const addresses = firmware.getAll<DmiMemoryDeviceMappedAddress>();
    auto const attributes = firmware.getAll<DmiVRTDIMMAttributes>();

    MemoryBoards boards;
    for (auto const* device : devices) {
        auto const place = placeOf(*device, firmware);
        if (!place)
            continue;
        auto& board = boardAt(boardSlot(place->board), boards);
        // The socket is added before the sockets are counted, so that the first one gets the
        // number 1. The number 0 means that none is known.
        auto& socket = board.sockets.emplace_back();
        // Without a number of their own sockets are counted, or they could not be told apart.
        auto const count = static_cast<uint8_t>(board.sockets.size());
        socket.slotLocation = moduleSocket(place->board, place->number ? place->number : count);
        insertModule(socket, *device,
                     findRecord(addresses, &DmiMemoryDeviceMappedAddress::memDeviceHandle, device->handle),
                     findRecord(attributes, &DmiVRTDIMMAttributes::type17Handle, device->handle));
        if (socket.capacity) {
            socket.bankLabel = device->deviceLocator + (device->bankLocator.empty() ? "" : " " + device->bankLocator);
            socket.partNumber = device->partNumber;
            socket.rank = device->rank;
        }
    }
    return boards;
}
