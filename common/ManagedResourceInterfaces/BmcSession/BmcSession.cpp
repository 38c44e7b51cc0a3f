#include "BmcSession.h"

#include "Patience.h"

#include <limits>

namespace ZMV {

namespace {

// Each may hang while the BMC does the others.
Patience patienceToOpen;
Patience patienceToListSensors;
Patience patienceToReadLog;
Patience patienceToAsk;

// Null when it can't be opened, with the reason.
BmcHandle tryToOpen(BmcLists lists, int& error)
{
    auto bmc = std::make_unique<BMC_t>();
    error = BMC_open(bmc.get(), 0, static_cast<int>(lists));
    return BmcHandle(error == 0 ? bmc.release() : nullptr);
}

} // namespace

BmcHandle openBmc(BmcLists lists, Logger const* logger)
{
    BmcHandle bmc;
    int error = BMC_ERROR;
    auto const open = [&] { return (bmc = tryToOpen(lists, error)) != nullptr; };
    auto const openWithLists = [&] {
        return patienceToOpen.ask(open, [] {
            int ignored;
            return tryToOpen(BmcLists::none, ignored) != nullptr;
        });
    };
    switch (lists) {
    case BmcLists::none: patienceToOpen.ask(open); break;
    case BmcLists::sensors: patienceToListSensors.ask(openWithLists); break;
    case BmcLists::firmwareAndNics: openWithLists(); break;
    }
    if (!bmc && logger)
        logger->error("BMC_open failed: %s", BMC_strerror(error));
    return bmc;
}

int askBmc(std::function<int()> const& question)
{
    int error = BMC_ERROR;
    patienceToAsk.ask([&] { return (error = question()) == 0; }, [] { return openBmc() != nullptr; });
    return error;
}

int readLogEntry(BMC_t& bmc, ZEL_entry_t& entry)
{
    int error = BMC_ERROR;
    auto const read = [&](ZEL_entry_t& which) { return askBmc(BMC_ZEL_get_entry, &bmc, &which, 0); };
    patienceToReadLog.ask([&] { return (error = read(entry)) == 0; },
                          [&] {
                              ZEL_entry_t end = {.number = std::numeric_limits<int32_t>::max()};
                              return read(end) == 0;
                          });
    return error;
}

} // namespace ZMV
