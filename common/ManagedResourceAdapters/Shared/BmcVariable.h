#pragma once

#include "BackgroundTask.h"
#include "BmcSession.h"
#include "PolledValue.h"

#include <atomic>
#include <chrono>
#include <memory>
#include <mutex>
#include <optional>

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

    PolledValue<ZMV::BmcVariable> read(Logger const& logger)
    {
        std::lock_guard const lock(_mutex);
        auto const timeout = _reading.lastKnown() || _reading.hasFailedTwice() ? defaultTimeout : _firstTimeout;
        // The thread may run longer than this function, so both share the ownership of failedStep.
        auto const failedStep = std::make_shared<std::atomic<char const*>>("get EV");
        auto const value = _reader.getResult(timeout, [name = _name, failedStep](auto const&) {
            auto const bmc = ZMV::openBmc();
            if (!bmc)
                *failedStep = "open BMC";
            return bmc ? ZMV::readBmcVariable(*bmc, name) : std::nullopt;
        });
        if (_reading.update(value))
            logger.info("Couldn't %s for %s info, using 0", failedStep->load(), _description);
        return _reading;
    }

private:
    static constexpr std::chrono::seconds defaultTimeout{1};

    char const* const _name;
    char const* const _description; // used in log messages
    std::chrono::seconds const _firstTimeout;
    std::mutex _mutex;
    PolledValue<ZMV::BmcVariable> _reading;
    BackgroundTask<ZMV::BmcVariable>& _reader = makeStaticTask<ZMV::BmcVariable>();
};
