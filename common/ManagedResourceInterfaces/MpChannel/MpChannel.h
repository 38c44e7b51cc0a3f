#pragma once

#include "Logger.h"
#include "SMIFMRI.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace ZMV {

// A connection to the management processor. It stays open as long as the object exists.
class MpChannel {
public:
    using Record = std::vector<uint8_t>; // the bytes of a request or a response
    struct Command {
        uint16_t number;
        size_t responseSize;
    };

    static constexpr Command readIdentity = {2, 100};
    static constexpr Command readState = {103, 104};

    explicit MpChannel(Logger const& logger);
    ~MpChannel()
    {
        if (_isOpen)
            _mp.closeMP();
    }
    MpChannel(MpChannel const&) = delete;
    MpChannel& operator=(MpChannel const&) = delete;

    // Returns false if the connection couldn't be opened. In this case, send() always fails.
    explicit operator bool() const { return _isOpen; }

    // Sends a command and returns the response, which has command.responseSize bytes. Returns std::nullopt on failure.
    // While the management processor hangs, most calls fail immediately.
    std::optional<Record> send(Command const& command, Record request = Record(8));

private:
    std::optional<Record> sendAndReceive(Command const& command, Record request);

    Logger _logger;
    SMIFMRI _mp;
    bool const _isOpen;
};

} // namespace ZMV
