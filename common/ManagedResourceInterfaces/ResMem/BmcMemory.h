#pragma once

#include "BackgroundTask.h"
#include "BmcSession.h"

#include <cstdint>
#include <optional>
#include <vector>

// Reads from the BMC whether there have been memory errors, and the data in which memory modules describe themselves.
// Not all BMCs support this. No function waits for the BMC for more than 10 seconds, so that a BMC that hangs doesn't
// prevent the caller from reading the state of the memory from the ROM.
class BmcMemory {
public:
    explicit BmcMemory(Logger const& logger) : _logger(logger) {}

    // Opens the BMC if it is not open yet. Returns true if this call has opened the BMC. Returns false if the BMC was
    // already open, or can't be opened.
    bool openIfClosed();

    // Returns whether the BMC counts memory errors, or std::nullopt if the BMC is not open.
    std::optional<bool> hasErrorCounter() const { return _bmc ? std::optional(_errorSensor != nullptr) : std::nullopt; }
    // Returns whether the BMC has counted new errors since the last call. Returns std::nullopt if the error count can't
    // be read, or if there is no earlier count for comparison.
    std::optional<bool> checkForNewErrors();

    // Reads the SPD data (serial presence detect), in which the module in a socket describes itself. Begins with the
    // byte at `offset`. Returns only a part of the data if the BMC is slow, and an empty list on failure.
    std::vector<uint8_t> readSpd(uint8_t processor, uint8_t socket, uint8_t offset);

private:
    SDR_entry_t const* findErrorSensor() const;

    Logger const _logger;
    ZMV::BmcHandle _bmc;
    bool _hasTriedToOpen = false;
    SDR_entry_t const* _errorSensor = nullptr; // counts memory errors; null if the BMC doesn't count them
    std::optional<uint8_t> _errorCount;

    BackgroundTask<ZMV::BmcHandle> _opener;
    BackgroundTask<std::vector<uint8_t>> _reader; // runs all calls that use _bmc, one at a time
};
