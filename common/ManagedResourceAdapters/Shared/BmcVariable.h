#pragma once

#include "BackgroundTask.h"
#include "BmcSession.h"
#include "PolledValue.h"

#include <array>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <optional>

using BmcVariable = std::array<uint8_t, 256>;

// Reads a variable that is stored in the BMC. Returns the value of the variable, padded with zeros. Returns only zeros
// if the variable doesn't exist, or std::nullopt if the BMC can't read the variable.
inline std::optional<BmcVariable> readBmcVariableOrZeros(BMC_t& bmc, char const* name)
{
    BmcVariable value = {};
    unsigned short size = value.size();
    int const result = ZMV::callBmc(BMC_EV_get, &bmc, name, value.data(), &size);
    if (result != 0 && result != BMC_NO_SUCH_VARIABLE)
        return std::nullopt;
    return value;
}

// Reads a BMC variable in the background, for callers that can continue without the value. Each call of read() waits
// for the BMC for up to one second. If the BMC responds later, the next call returns the value.
//
// Until a value has been read or two attempts have failed, read() waits for up to firstTimeout instead of one second.
//
// All functions are thread-safe.
//
// Create only static local variables of this class, no global variables. While the BMC hangs, a process must end
// without destroying static objects, because threads still use them. With a global variable, the process would destroy
// some of these objects first.
class SharedBmcVariable {
public:
    SharedBmcVariable(char const* name, char const* description, std::chrono::seconds firstTimeout = defaultTimeout)
        : _name(name), _description(description), _firstTimeout(firstTimeout)
    {
    }

    PolledValue<BmcVariable> read(Logger const& logger)
    {
        std::lock_guard const lock(_mutex);
        // If an earlier call has stopped waiting, the BMC may have responded since then. If this response contains a
        // value, use the value. Otherwise, read the variable again.
        auto response = _reader.takeResult();
        if (!response || !response->value) {
            auto const timeout = _reading.lastKnown() || _reading.hasFailedTwice() ? defaultTimeout : _firstTimeout;
            response = _reader.getResult(timeout, [name = _name](auto const&) -> Response {
                auto const bmc = ZMV::openBmc();
                return {bmc != nullptr, bmc ? readBmcVariableOrZeros(*bmc, name) : std::nullopt};
            });
        }
        if (_reading.update(response ? response->value : std::nullopt))
            logger.info("Couldn't %s for %s info, using 0", response && !response->isBmcOpen ? "open BMC" : "get EV",
                        _description);
        return _reading;
    }

private:
    static constexpr std::chrono::seconds defaultTimeout{1};

    struct Response {
        bool isBmcOpen;
        std::optional<BmcVariable> value;
    };

    char const* const _name;
    char const* const _description; // used in log messages
    std::chrono::seconds const _firstTimeout;
    std::mutex _mutex;
    PolledValue<BmcVariable> _reading;
    BackgroundTask<Response>& _reader = makeStaticTask<Response>();
};
