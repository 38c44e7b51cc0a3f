#pragma once

#include "BackgroundTask.h"
#include "BmcSession.h"

#include <cstdint>
#include <optional>
#include <vector>

// Access to the memory functions of the BMC. Some BMCs count memory errors, and can read the data in which memory
// modules describe themselves. No function waits for the BMC for more than 10 seconds, because the ROM reports the
// state of the memory even if the BMC hangs.
class BmcMemory {
public:
    explicit BmcMemory(Logger const& logger) : _logger(logger) {}

    // Opens the BMC if it is not open yet. Returns true only if this call has opened it.
    bool openIfClosed();

    // Returns whether the BMC counts memory errors, or std::nullopt if the BMC is not open.
    std::optional<bool> hasErrorCounter() const { return _bmc ? std::optional(_sensor != nullptr) : std::nullopt; }
    // Returns whether the BMC has counted new errors since the last call. Returns std::nullopt if the counter can't be
    // read, or has been read for the first time.
    std::optional<bool> checkForNewErrors();

    // Reads the data in which the module in a socket describes itself (serial presence detect), beginning with the byte
    // at this offset. If the BMC is slow, returns only a part of the data. Returns an empty list on failure.
    std::vector<uint8_t> readSpd(uint8_t processor, uint8_t socket, uint8_t offset);

private:
    SDR_entry_t const* findErrorSensor() const;

    Logger const _logger;
    ZMV::BmcHandle _bmc;
    bool _hasTriedToOpen = false;
    SDR_entry_t const* _sensor = nullptr; // counts memory errors; null if the BMC has no such sensor
    std::optional<uint8_t> _errorCount;

    BackgroundTask<ZMV::BmcHandle> _opener;
    BackgroundTask<std::vector<uint8_t>> _reader; // used for all calls, because only one thread at a time may use _bmc
};
