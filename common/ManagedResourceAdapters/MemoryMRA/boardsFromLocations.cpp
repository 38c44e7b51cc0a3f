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
    return location.processorNumber != 0 && (location.boardNumber == 0 || location.boardNumber == none);
}

// "PROC 1 DIMM 3"
Place placeFromText(std::string const& locator)
{
    std::istringstream text(locator);
    std::string word;
    unsigned int board = 0;
    unsigned int number = 0;
    text >> word >> board >> word >> number;
    return {static_cast<uint8_t>(board), static_cast<uint8_t>(number)};
}

Place placeOf(DmiMemoryDevice const& device, std::vector<DmiVRTDIMMLocation*> const& locations)
{
    if (locations.empty())
        return placeFromText(device.deviceLocator);
    auto const* location = findRecord(locations, &DmiVRTDIMMLocation::type17Handle, device.handle);
    if (!location)
        return {};
    auto const board = location->boardNumber == none ? uint8_t{0} : location->boardNumber;
    return {isOnProcessor(*location) ? location->processorNumber : board, location->dimmNumber};
}

MemoryBoard& boardAt(uint8_t number, MemoryBoards& boards)
{
    auto const slot = boardSlot(number);
    for (auto& board : boards) {
        if (board.data.slotLocation == slot)
            return board;
    }
    return boards.emplace_back(makeBoard(slot, number == 0));
}

} // namespace

bool areOnProcessors(SmBios const& firmware)
{
    auto const locations = firmware.all<DmiVRTDIMMLocation>();
    return locations.empty() || std::ranges::any_of(locations, [](auto const* each) { return isOnProcessor(*each); });
}

MemoryBoards boardsFromLocations(SmBios const& firmware)
{
    auto const devices = firmware.all<DmiMemoryDevice>();
    auto const addresses = firmware.all<DmiMemoryDeviceMappedAddress>();
    auto const attributes = firmware.all<DmiVRTDIMMAttributes>();
    auto const locations = firmware.all<DmiVRTDIMMLocation>();

    MemoryBoards boards;
    for (auto const* device : devices) {
        auto const place = placeOf(*device, locations);
        auto& board = boardAt(place.board, boards);
        auto& socket = board.sockets.emplace_back();
        // Without a number of their own sockets are counted, or they could not be told apart.
        auto const count = static_cast<uint8_t>(board.sockets.size());
        socket.slotLocation = moduleSocket(place.board, place.number ? place.number : count);
        insertModule(socket, *device,
                     findRecord(addresses, &DmiMemoryDeviceMappedAddress::memDeviceHandle, device->handle),
                     findRecord(attributes, &DmiVRTDIMMAttributes::type17Handle, device->handle));
        if (socket.capacity) {
            socket.bankLabel = device->deviceLocator + (device->bankLocator.empty() ? "" : " " + device->bankLocator);
            socket.partNumber = device->partNumber;
            socket.rank = device->rank;
        }
        board.data.totalMemory = board.data.totalMemory.value_or(0) + socket.capacity.value_or(0);
        board.data.availableMemory = board.data.totalMemory;
    }
    return boards;
}
