#pragma once

#include "MemoryModel.h"

#include <cstdint>
#include <optional>

// Interface to the memory functions of the server's ROM. All functions that read something return std::nullopt on
// failure. Boards, processors and sockets are identified by the numbers that the ROM uses.
class RomServices {
public:
    virtual ~RomServices() = default;

    // Opens the connection to the ROM if this is necessary. Returns false on failure.
    virtual bool connect() = 0;

    virtual std::optional<MemoryModel::Capabilities> readCapabilities() = 0;
    virtual std::optional<MemoryMode> readConfiguredMode() = 0;
    virtual std::optional<MemoryMode> readCurrentMode() = 0;
    // Returns a status code, which decodeRedundancy() in updateFromRom.cpp decodes.
    virtual std::optional<uint32_t> readRedundancyStatus() = 0;
    virtual std::optional<MemoryModel::BoardState> readBoardState(uint8_t number) = 0;
    // `unit` is the number of a board or of a processor, depending on the layout.
    virtual std::optional<MemoryModel::Module> readModule(MemoryModel::Layout layout, uint8_t unit, uint8_t socket) = 0;
    // Returns whether there are groups of boards that mirror each other. Returns true if this is unknown.
    virtual bool mayHaveMirroredBoards() = 0;

protected:
    RomServices() = default;
    RomServices(RomServices const&) = delete;
    RomServices& operator=(RomServices const&) = delete;
};
