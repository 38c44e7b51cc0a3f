// Tests of the executive with its thread. The providers that the executive calls are its workers. The worker "Holding"
// comes from the folder tests/providers/workers.
#include "Clock.h"
#include "Server.h"

#include <gtest/gtest.h>

#include <optional>
#include <thread>

using machine::Machine;

namespace {

// Waits until the executive has called the worker "Holding". While the field "held" is true, this worker doesn't
// return.
void waitUntilSlowWorkerIsCalled()
{
    auto const deadline = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!Machine::current().getField("/IsHolding", false) && std::chrono::steady_clock::now() < deadline)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

} // namespace

TEST(ExecutiveProviderTest, RunsFromFirstRequestUntilServerShutsDown)
{
    std::optional<Server> server(std::in_place, machine::Json::parse(R"({"host": {"name": "rack1"}})"));
    // Passes and requests for the class ZMV_ExecutiveStatus don't start the executive.
    (*server)("pass Working");
    (*server)("names ZMV_ExecutiveStatus");
    (*server)("wait 2");
    EXPECT_EQ((*server)("names ZMV_ExecutiveStatus"), "");

    (*server)("set /held true");
    EXPECT_EQ((*server)("names ZMV_AutoStartExecutive"), "");
    std::jthread const clock([] { machine::Clock::current().advance(std::chrono::seconds(2)); });
    waitUntilSlowWorkerIsCalled();
    EXPECT_EQ((*server)("get ZMV_ExecutiveStatus.ProviderName=\"Holding\""), R"(instance of ZMV_ExecutiveStatus {
    ProviderName = "Holding";
    Calls = 0;
    Succeeded = 0;
    Failed = 0;
    Threw = 0;
    LastDuration = 0;
    LastResult = 0;
};
)");
    // Lets the call of the worker end only after the server has begun to shut down. A server that is shutting down
    // rejects all requests.
    std::jthread const releaseWorker([&runningServer = *server] {
        while (!runningServer("names ZMV_ExecutiveStatus").starts_with("error")) {
        }
        Machine::current().setField("/held", false);
    });
    server.reset();
    EXPECT_FALSE(Machine::current().getField("/IsHolding", true));
}
