#pragma once

#include "BmcSession.h"

#include <array>
#include <cstdint>
#include <optional>

// What the BMC has to do with the memory: it counts its errors and reads the modules of processors.
class BmcMemory {
public:
    explicit BmcMemory(Logger const& logger) : _logger(logger) {}

    // Whether it could be opened by this call; it then stays open.
    bool open();

    // Nothing while it isn't open.
    std::optional<bool> countsErrors() const { return _bmc ? std::optional(_sensor != nullptr) : std::nullopt; }
    // Since the last call; nothing when it doesn't tell, nor at the first answer.
    std::optional<bool> hasCountedErrors();

    // Eight bytes of what a module says of itself.
    std::optional<std::array<uint8_t, 8>> readModule(uint8_t processor, uint8_t number, uint8_t offset) const;

private:
    SDR_entry_t const* findSensor() const;

    Logger const _logger;
    ZMV::BmcHandle _bmc;
    bool _hasTried = false;
    SDR_entry_t const* _sensor = nullptr;
    std::optional<uint8_t> _errorCount;
};
