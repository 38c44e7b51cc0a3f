#pragma once

#include "Logger.h"
#include "SMIFMRI.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace ZMV {

// The way to the management processor, open for as long as the object lives.
class MpChannel {
public:
    using Record = std::vector<uint8_t>;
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

    explicit operator bool() const { return _isOpen; }

    // The processor's response, of the size that the command names; nothing when it gives none.
    std::optional<Record> send(Command const& command, Record request = Record(8));

private:
    std::optional<Record> exchange(Command const& command, Record request);

    Logger _logger;
    SMIFMRI _mp;
    bool const _isOpen;
};

} // namespace ZMV
