#pragma once

#include "Background.h"
#include "BmcSession.h"
#include "Reading.h"

#include <array>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <optional>

using BmcVariable = std::array<uint8_t, 256>;

// A variable that the BMC keeps, with zeros behind its last byte; one that does not exist is all zeros. Nothing when it
// can't be read.
inline std::optional<BmcVariable> readBmcVariable(BMC_t& bmc, char const* name)
{
    BmcVariable value = {};
    unsigned short size = value.size();
    int const result = ZMV::askBmc(BMC_EV_get, &bmc, name, value.data(), &size);
    if (result != 0 && result != BMC_NO_SUCH_VARIABLE)
        return std::nullopt;
    return value;
}

// A variable for users who can do without the BMC, and share it: they wait for a second at most. What the BMC answers
// later is for the next one who asks.
class SharedBmcVariable {
public:
    SharedBmcVariable(char const* name, char const* meaning) : _name(name), _meaning(meaning) {}

    Reading<BmcVariable> read(Logger const& logger)
    {
        std::lock_guard const lock(_mutex);
        auto const answer = _reader.run(std::chrono::seconds(1), [name = _name](auto const&) -> Answer {
            auto const bmc = ZMV::openBmc();
            return {bmc != nullptr, bmc ? readBmcVariable(*bmc, name) : std::nullopt};
        });
        if (_reading.take(answer ? answer->value : std::nullopt))
            logger.info("Couldn't %s for %s info, using 0", answer && !answer->isOpen ? "open BMC" : "get EV",
                        _meaning);
        return _reading;
    }

private:
    struct Answer {
        bool isOpen;
        std::optional<BmcVariable> value;
    };

    char const* const _name;
    char const* const _meaning; // for the log
    std::mutex _mutex;
    Reading<BmcVariable> _reading;
    Background<Answer> _reader;
};
