#pragma once

#include "RomServices.h"
#include "host.h"

// Calls the memory functions of the ROM (VMT) through a device file. In this way, the ROM also reports memory events
// and the SPD data (serial presence detect), in which the modules describe themselves.
class RomDevice final : public RomServices {
public:
    ~RomDevice() override;

    bool connect() override;
    std::optional<MemoryModel::Capabilities> readCapabilities() override;
    std::optional<MemoryMode> readConfiguredMode() override;
    std::optional<MemoryMode> readCurrentMode() override;
    std::optional<uint32_t> readRedundancyStatus() override;
    std::optional<MemoryModel::BoardState> readBoardState(uint8_t number) override;
    std::optional<MemoryModel::Module> readModule(MemoryModel::Layout, uint8_t unit, uint8_t socket) override;
    bool areBoardsMirrored() override;

    // A memory event. If `code` is 0, there was no event.
    struct Event {
        uint16_t code;
        uint16_t subCode;
        uint8_t module;     // 0 or 0xFF: none
        uint8_t board;      // 0xFF: none
        bool concernsBoard; // true if the event concerns a board as a whole
        // How a byte of the module's SPD data has changed. See changeByte() in applyEvent.cpp.
        uint8_t offset;
        uint8_t operation;
        uint8_t operand;
        uint8_t secondOperand;
    };
    // Returns the next event that has not been read yet, or std::nullopt if the ROM can't be called.
    std::optional<Event> takeEvent();
    // Reads a byte of the SPD data of a module.
    std::optional<uint8_t> readSpdByte(uint8_t unit, uint8_t socket, uint8_t offset);

private:
    std::optional<host::RomRegisters> callRom(uint32_t service, uint32_t ebx = 0);

    int _device = -1; // file descriptor
};
