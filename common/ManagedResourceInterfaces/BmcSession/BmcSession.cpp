#include "BmcSession.h"

#include "CircuitBreaker.h"

#include <limits>

namespace ZMV {

namespace {

// Each kind of operation has its own circuit breaker, because a BMC may hang during one kind of operation and still
// respond to other operations. These objects are never destroyed; see CircuitBreaker.
auto& openBreaker = *new CircuitBreaker;
auto& sensorListBreaker = *new CircuitBreaker;
auto& eventLogBreaker = *new CircuitBreaker;
auto& callBreaker = *new CircuitBreaker;

// Returns null on failure. Sets `error` to the result of BMC_open.
BmcHandle tryToOpenBmc(BmcPreload preload, int& error)
{
    auto bmc = std::make_unique<BMC_t>();
    error = BMC_open(bmc.get(), 0, static_cast<int>(preload));
    return BmcHandle(error == 0 ? bmc.release() : nullptr);
}

} // namespace

BmcHandle openBmc(BmcPreload preload, Logger const* logger)
{
    BmcHandle bmc;
    int error = BMC_ERROR;
    auto const open = [&] { return (bmc = tryToOpenBmc(preload, error)) != nullptr; };
    // With some values of `preload`, BMC_open also reads lists from the BMC. If this takes long and fails, open the BMC
    // without reading lists, to find out whether it still responds.
    auto const openWithProbe = [&] {
        return openBreaker.call(open, [] {
            int ignored;
            return tryToOpenBmc(BmcPreload::none, ignored) != nullptr;
        });
    };
    switch (preload) {
    case BmcPreload::none: openBreaker.callWithoutProbe(open); break;
    case BmcPreload::sensors: sensorListBreaker.callWithoutProbe(openWithProbe); break;
    case BmcPreload::firmwareAndNics: openWithProbe(); break;
    }
    if (!bmc && logger)
        logger->error("BMC_open failed: %s", BMC_strerror(error));
    return bmc;
}

int callBmc(std::function<int()> const& function)
{
    int error = BMC_ERROR;
    callBreaker.call([&] { return (error = function()) == 0; }, [] { return openBmc() != nullptr; });
    return error;
}

std::optional<BmcVariable> readBmcVariable(BMC_t& bmc, char const* name, BmcVariable const& defaultValue)
{
    auto value = defaultValue;
    unsigned short size = value.size();
    int const error = callBmc(BMC_EV_get, &bmc, name, value.data(), &size);
    if (error == BMC_NO_SUCH_VARIABLE)
        return defaultValue;
    return error == 0 ? std::optional(value) : std::nullopt;
}

int readLogEntryByNumber(BMC_t& bmc, ZEL_entry_t& entry)
{
    int error = BMC_ERROR;
    auto const read = [&](ZEL_entry_t& requested) { return callBmc(BMC_ZEL_get_entry, &bmc, &requested, 0); };
    // Called if reading the entry takes long and fails. Checks whether the complete event log hangs or only this entry
    // can't be read.
    auto const canReadEndOfLog = [&] {
        ZEL_entry_t end = {.number = std::numeric_limits<int32_t>::max()};
        return read(end) == 0;
    };
    eventLogBreaker.call([&] { return (error = read(entry)) == 0; }, canReadEndOfLog);
    return error;
}

} // namespace ZMV
