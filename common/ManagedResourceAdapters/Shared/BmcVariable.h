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

// A variable for users who can do without the BMC, and share it: they wait for a second at most, or for the first
// answer as long as it is worth. What the BMC answers later is for the next one who asks.
class SharedBmcVariable {
public:
    SharedBmcVariable(char const* name, char const* meaning, std::chrono::seconds firstPatience = usualPatience)
        : _name(name), _meaning(meaning), _firstPatience(firstPatience)
    {
    }

    Reading<BmcVariable> read(Logger const& logger)
    {
        std::lock_guard const lock(_mutex);
        auto answer = _reader.take();
        if (!answer || !answer->value) { // a failure that came late is over
            auto const patience = _reading.last() || _reading.isSilent() ? usualPatience : _firstPatience;
            answer = _reader.run(patience, [name = _name](auto const&) -> Answer {
                auto const bmc = ZMV::openBmc();
                return {bmc != nullptr, bmc ? readBmcVariable(*bmc, name) : std::nullopt};
            });
        }
        if (_reading.take(answer ? answer->value : std::nullopt))
            logger.info("Couldn't %s for %s info, using 0", answer && !answer->isOpen ? "open BMC" : "get EV",
                        _meaning);
        return _reading;
    }

private:
    static constexpr std::chrono::seconds usualPatience{1};

    struct Answer {
        bool isOpen;
        std::optional<BmcVariable> value;
    };

    char const* const _name;
    char const* const _meaning; // for the log
    std::chrono::seconds const _firstPatience;
    std::mutex _mutex;
    Reading<BmcVariable> _reading;
    Background<Answer> _reader;
};
