#pragma once

#include "MemoryModel.h"

#include <cstdint>
#include <optional>

// What the server's ROM answers about the memory. Every call may fail, and then answers nothing. Boards, processors and
// modules have the numbers that the ROM gives them.
class RomServices {
public:
    virtual ~RomServices() = default;

    // Whether there is a way to it at all.
    virtual bool isThere() = 0;

    virtual std::optional<MemoryModel::Capabilities> capabilities() = 0;
    virtual std::optional<MemoryMode> configuredMode() = 0;
    virtual std::optional<MemoryMode> currentMode() = 0;
    // The ROM's number for the state of the redundancy.
    virtual std::optional<uint32_t> redundancy() = 0;
    virtual std::optional<MemoryModel::BoardState> board(uint8_t number) = 0;
    virtual std::optional<MemoryModel::Module> module(MemoryModel::Layout layout, uint8_t unit, uint8_t number) = 0;
    // Whether boards mirror each other.
    virtual bool groupsBoards() = 0;

protected:
    RomServices() = default;
    RomServices(RomServices const&) = delete;
    RomServices& operator=(RomServices const&) = delete;
};
