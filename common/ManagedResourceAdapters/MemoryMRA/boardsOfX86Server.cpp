#include "boards.h"

#include <algorithm>
#include <sstream>

namespace {

constexpr uint8_t notSet = 0xFF;

struct SocketPosition {
    uint8_t board = 0;  // the number of the board, or of the processor if the socket belongs to a processor
    uint8_t number = 0; // 0: unknown
};

bool belongsToProcessor(DmiVRTDIMMLocation const& location)
{
    return location.processorNumber != 0 && (location.boardNumber == 0 || location.boardNumber == notSet);
}

// Parses a string like "PROC 1 DIMM 3". Numbers that are missing from the string are 0 in the result. The number in a
// string like "DIMM 3" isn't the number of a board, and is ignored.
SocketPosition parseLocator(std::string const& locator)
{
    std::istringstream text(locator);
    std::string word;
    unsigned int board = 0;
    unsigned int number = 0;
    text >> word >> board;
    if (!(text >> word))
        return {};
    text >> number;
    return {static_cast<uint8_t>(board), static_cast<uint8_t>(number)};
}

// Determines the position of the socket that an SMBIOS record describes. The socket may be empty. Returns std::nullopt
// if the record describes a device that isn't part of the system memory, for example a flash chip.
std::optional<SocketPosition> findSocketPosition(DmiMemoryDevice const& device, SmBios const& smbios)
{
    constexpr uint8_t systemMemory = 3;
    auto const locations = smbios.getAll<DmiVRTDIMMLocation>();
    if (locations.empty()) {
        auto const* array =
            findRecord(smbios.getAll<DmiPhysMemoryArray>(), &DmiPhysMemoryArray::handle, device.physMemoryArrayHandle);
        return array && array->use != systemMemory ? std::nullopt : std::optional(parseLocator(device.deviceLocator));
    }
    auto const* location = findRecord(locations, &DmiVRTDIMMLocation::type17Handle, device.handle);
    if (!location)
        return std::nullopt;
    auto const board = location->boardNumber == notSet ? uint8_t{0} : location->boardNumber;
    return SocketPosition{belongsToProcessor(*location) ? location->processorNumber : board, location->dimmNumber};
}

} // namespace

bool usesProcessorNumbers(SmBios const& smbios)
{
    auto const locations = smbios.getAll<DmiVRTDIMMLocation>();
    return locations.empty() ||
           std::ranges::any_of(locations, [](auto const* location) { return belongsToProcessor(*location); });
}

MemoryBoards makeBoardsOfX86Server(SmBios const& smbios)
{
    auto const devices = smbios.getAll<DmiMemoryDevice>();
    auto const addresses = smbios.getAll<DmiMemoryDeviceMappedAddress>();
    auto const attributes = smbios.getAll<DmiVRTDIMMAttributes>();

    MemoryBoards boards;
    for (auto const* device : devices) {
        auto const position = findSocketPosition(*device, smbios);
        if (!position)
            continue;
        auto& board = findOrAddBoard(makeBoardSlotLocation(position->board), boards);
        auto& socket = board.sockets.emplace_back();
        // If the number of the socket is unknown, use its position in board.sockets instead. Otherwise, several sockets
        // would have the same location.
        auto const socketCount = static_cast<uint8_t>(board.sockets.size());
        socket.slotLocation = makeSocketLocation(position->board, position->number ? position->number : socketCount);
        addModuleData(socket, *device,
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
