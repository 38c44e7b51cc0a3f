#pragma once

#include "RomServices.h"
#include "host.h"

// Calls the memory functions of the server's ROM (VMT) through a device file. Unlike RomViaManagementProcessor, this
// class can also read memory events and the SPD data (serial presence detect), in which memory modules describe
// themselves.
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
    bool mayHaveMirroredBoards() override;

    // A memory event. If `code` is 0, there was no event.
    struct Event {
        uint16_t code;
        uint16_t subCode;
        uint8_t module;     // 0 or 0xFF: none
        uint8_t board;      // 0xFF: none
        bool concernsBoard; // true if the event concerns a complete board
        // The following members describe how a byte of the module's SPD data has changed. getChangedByte() in
        // applyEvent.cpp applies this change.
        uint8_t offset;
        uint8_t operation;
        uint8_t operand;
        uint8_t secondOperand;
    };
    // Reads the next memory event. The ROM reports each event only once. Returns std::nullopt on failure.
    std::optional<Event> takeEvent();
    // Reads the byte at an offset of a module's SPD data. Returns std::nullopt on failure.
    std::optional<uint8_t> readSpdByte(uint8_t unit, uint8_t socket, uint8_t offset);

private:
    std::optional<host::RomRegisters> callRom(uint32_t service, uint32_t ebx = 0);

    int _device = -1; // file descriptor
};
