#pragma once

#include "BackgroundTask.h"
#include "BmcSession.h"

#include <cstdint>
#include <optional>
#include <vector>

// What the BMC has to do with the memory: it counts its errors and reads the modules of processors. Nobody waits long
// for one that hangs, since the ROM tells the memory's state without it.
class BmcMemory {
public:
    explicit BmcMemory(Logger const& logger) : _logger(logger) {}

    // Whether it could be opened by this call; it then stays open.
    bool open();

    // Nothing while it isn't open.
    std::optional<bool> countsErrors() const { return _bmc ? std::optional(_sensor != nullptr) : std::nullopt; }
    // Since the last call; nothing when it doesn't tell, nor at the first answer.
    std::optional<bool> hasCountedErrors();

    // What a module says of itself, from a place on, as far as the BMC tells it soon; none when it can't be read.
    std::vector<uint8_t> readModule(uint8_t processor, uint8_t number, uint8_t begin);

private:
    SDR_entry_t const* findSensor() const;

    Logger const _logger;
    ZMV::BmcHandle _bmc;
    bool _hasTried = false;
    SDR_entry_t const* _sensor = nullptr;
    std::optional<uint8_t> _errorCount;

    BackgroundTask<ZMV::BmcHandle> _opener;
    BackgroundTask<std::vector<uint8_t>> _asker; // the handle serves one thread at a time
};
