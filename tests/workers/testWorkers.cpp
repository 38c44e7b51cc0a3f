// Workers that end their passes in every way there is.
#include <Machine.h>
#include <Plugin.h>
#include <Provider.h>

#include <chrono>
#include <initializer_list>
#include <stdexcept>
#include <thread>

using CmpiCpp::CmpiProvider;
using machine::Machine;

namespace {

// Goes on as long as the fact "held" is true; "working" tells that it does.
uint32_t hold()
{
    auto& machine = Machine::current();
    // Set before the first look at "held", so whoever sees "working" knows that the pass has
    // begun.
    machine.set("/working", true);
    // Without the fact "held" the default false applies and the pass ends at once.
    while (machine.get("/held", false))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    machine.set("/working", false);
    return 0;
}

uint32_t work()
{
    return 0;
}

uint32_t fail()
{
    // Ends the pass normally but with a result other than 0, in contrast to the two exceptions
    // below.
    return 5;
}

uint32_t refuse()
{
    throw CmpiCpp::CmpiStatus(CMPI_RC_ERR_ACCESS_DENIED, "the door is locked");
}

uint32_t explode()
{
    // Unlike the CmpiStatus above, this exception carries no CMPI return code.
    throw std::runtime_error("the fuse blew");
}

// The function is a template parameter, so each way to end a pass gets a provider type of its own.
template <uint32_t (*pass)()>
class TestWorker final : public ZMV::Provider {
public:
    TestWorker(CmpiCpp::CmpiBroker const& broker, Logger const& logger) : Provider(broker, logger) {}

private:
    uint32_t _backgroundWorker(CmpiCpp::CmpiContext const&) override { return pass(); }
};

constexpr ZMV::Worker holding = {"Holding", "TEST_AutoStartHolding", 1, 0};
constexpr ZMV::Worker working = {"Working", "TEST_AutoStartWorking", 1, 0};
constexpr ZMV::Worker failing = {"Failing", "TEST_AutoStartFailing", 1, 0};
constexpr ZMV::Worker refusing = {"Refusing", "TEST_AutoStartRefusing", 1, 0};
constexpr ZMV::Worker throwing = {"Throwing", "TEST_AutoStartThrowing", 1, 0};

} // namespace

CmpiProvider* createProvider(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    using Make = CmpiProvider* (*)(CMPIBroker const*, char const*);
    // The list turns the different instantiations into one type of function pointer.
    for (auto const make : std::initializer_list<Make>{
             ZMV::makePlugin<TestWorker<hold>, holding>, ZMV::makePlugin<TestWorker<work>, working>,
             ZMV::makePlugin<TestWorker<fail>, failing>, ZMV::makePlugin<TestWorker<refuse>, refusing>,
             ZMV::makePlugin<TestWorker<explode>, throwing>}) {
        // A null pointer means that this plugin doesn't answer to the name, so the next one is
        // tried.
        if (auto* const provider = make(broker, name))
            return provider;
    }
    return nullptr;
}
