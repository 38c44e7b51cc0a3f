// Providers whose passes end in different ways, for the tests of the executive.
#include <Machine.h>
#include <Plugin.h>
#include <Provider.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <thread>

using machine::Machine;

namespace {

// Waits while the field "held" of the simulated server is true. Sets the field "IsHolding" to true while it waits. This
// name begins with a capital letter, because the simulated server reports unknown fields with other names as misspelt.
uint32_t waitWhileHeld()
{
    auto& machine = Machine::current();
    machine.setField("/IsHolding", true);
    while (machine.getField("/held", false))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    machine.setField("/IsHolding", false);
    return 0;
}

uint32_t succeed()
{
    return 0;
}

uint32_t returnError()
{
    return 5;
}

uint32_t throwStatus()
{
    throw CmpiCpp::CmpiStatus(CMPI_RC_ERR_ACCESS_DENIED, "the door is locked");
}

uint32_t throwException()
{
    throw std::runtime_error("the fuse blew");
}

// A provider that calls the function `pass` in each pass, and publishes nothing.
template <uint32_t (*pass)()>
class TestWorker final : public ZMV::Provider {
public:
    explicit TestWorker(Logger const& logger) : Provider(logger) {}

private:
    bool _cmpiManagedInstanceFactory() override { return true; }
    uint32_t _backgroundWorker(ZMV::Pass&) override { return pass(); }
};

} // namespace

ZMV::LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    using ZMV::makePlugin;
    ZMV::LoggedProvider* const providers[] = {
        makePlugin<TestWorker<waitWhileHeld>>(broker, name, {"Holding", "TEST_AutoStartHolding", 1, 0}),
        makePlugin<TestWorker<succeed>>(broker, name, {"Working", "TEST_AutoStartWorking", 1, 0}),
        makePlugin<TestWorker<returnError>>(broker, name, {"Failing", "TEST_AutoStartFailing", 1, 0}),
        makePlugin<TestWorker<throwStatus>>(broker, name, {"Refusing", "TEST_AutoStartRefusing", 1, 0}),
        makePlugin<TestWorker<throwException>>(broker, name, {"Throwing", "TEST_AutoStartThrowing", 1, 0}),
    };
    auto const* const requestedProvider =
        std::ranges::find_if(providers, [](auto const* provider) { return provider; });
    return requestedProvider == std::end(providers) ? nullptr : *requestedProvider;
}
