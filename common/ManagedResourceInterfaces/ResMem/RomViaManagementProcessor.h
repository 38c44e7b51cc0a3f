#pragma once

#include "Logger.h"
#include "RomServices.h"

// Calls the memory functions of the server's ROM through the management processor (iVMT). The memory modes are read
// from a variable of the BMC instead.
class RomViaManagementProcessor final : public RomServices {
public:
    explicit RomViaManagementProcessor(Logger const& logger) : _logger(logger) {}

    bool connect() override { return true; } // each function opens a connection of its own
    std::optional<MemoryModel::Capabilities> readCapabilities() override;
    std::optional<MemoryMode> readConfiguredMode() override;
    std::optional<MemoryMode> readCurrentMode() override;
    std::optional<uint32_t> readRedundancyStatus() override;
    std::optional<MemoryModel::BoardState> readBoardState(uint8_t number) override;
    std::optional<MemoryModel::Module> readModule(MemoryModel::Layout layout, uint8_t unit, uint8_t socket) override;
    bool mayHaveMirroredBoards() override { return true; } // always unknown; see RomServices

private:
    Logger const _logger;
};
