#pragma once

#include "Logger.h"
#include "RomServices.h"

// The ROM behind the management processor. The modes stand in a variable of the BMC.
class RomBehindProcessor final : public RomServices {
public:
    explicit RomBehindProcessor(Logger const& logger) : _logger(logger) {}

    bool isThere() override { return true; }
    std::optional<MemoryModel::Capabilities> capabilities() override;
    std::optional<MemoryMode> configuredMode() override;
    std::optional<MemoryMode> currentMode() override;
    std::optional<uint32_t> redundancy() override;
    std::optional<MemoryModel::BoardState> board(uint8_t number) override;
    std::optional<MemoryModel::Module> module(MemoryModel::Layout layout, uint8_t unit, uint8_t number) override;
    bool groupsBoards() override { return true; }

private:
    Logger const _logger;
};
