#include "BmcSession.h"

#include "Patience.h"

namespace ZMV {

namespace {

// Each may hang while the BMC does the others.
Patience patienceToOpen;
Patience patienceToListSensors;
Patience patienceToAsk;

} // namespace

BmcHandle openBmc(BmcLists lists, Logger const* logger)
{
    auto bmc = std::make_unique<BMC_t>();
    int error = BMC_ERROR;
    auto const open = [&] { return (error = BMC_open(bmc.get(), 0, static_cast<int>(lists))) == 0; };
    auto const isAnswering = [&] { return lists != BmcLists::none && openBmc(); };
    auto const tryToOpen = [&] { return patienceToOpen.ask(open, isAnswering); };
    if (lists == BmcLists::sensors ? patienceToListSensors.ask(tryToOpen) : tryToOpen())
        return BmcHandle(bmc.release());
    if (logger)
        logger->error("BMC_open failed: %s", BMC_strerror(error));
    return nullptr;
}

int askBmc(std::function<int()> const& question)
{
    int error = BMC_ERROR;
    patienceToAsk.ask([&] { return (error = question()) == 0; }, [] { return openBmc() != nullptr; });
    return error;
}

} // namespace ZMV
