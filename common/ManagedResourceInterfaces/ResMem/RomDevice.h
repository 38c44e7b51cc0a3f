#pragma once

#include "RomServices.h"
#include "host.h"

// The ROM behind its own device. It tells more this way: what has happened, and what modules say of themselves.
class RomDevice final : public RomServices {
public:
    ~RomDevice() override;

    bool isThere() override; // once its driver is loaded
    std::optional<MemoryModel::Capabilities> capabilities() override;
    std::optional<MemoryMode> configuredMode() override;
    std::optional<MemoryMode> currentMode() override;
    std::optional<uint32_t> redundancy() override;
    std::optional<MemoryModel::BoardState> board(uint8_t number) override;
    std::optional<MemoryModel::Module> module(MemoryModel::Layout, uint8_t unit, uint8_t number) override;
    bool groupsBoards() override;

    struct Event {
        uint16_t code; // 0: nothing has happened
        uint16_t subCode;
        uint8_t module; // 0 or 0xFF: none
        uint8_t board;  // 0xFF: none
        bool isOfBoard; // rather than of a module
        // How a byte of the module's own data has changed.
        uint8_t offset;
        uint8_t operation;
        uint8_t operand;
        uint8_t secondOperand;
    };
    // The next one that nobody has taken.
    std::optional<Event> takeEvent();
    std::optional<uint8_t> moduleByte(uint8_t unit, uint8_t number, uint8_t offset);

private:
    std::optional<host::RomRegisters> call(uint32_t service, uint32_t ebx = 0);

    int _device = -1;
};
