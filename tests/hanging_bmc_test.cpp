// Tests whether clients get responses, and alerts about other hardware, while the BMC hangs.
#include "Server.h"
#include "findReplacedFunction.h"
#include "realTimeLimits.h"

#include <Clock.h>
#include <gmock/gmock.h>
#include <orbmc.h>

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <future>
#include <map>
#include <optional>
#include <string>
#include <thread>
#include <unistd.h>
#include <vector>

using testing::HasSubstr;

namespace {

enum class Hang { none, opening, commands, changes };
std::atomic<Hang> hang = Hang::none;
std::atomic<int> hungCallCount = 0; // the number of calls of BMC_open that have hung

} // namespace

// These functions replace those of the BMC library. Each function waits while the BMC hangs, and then calls the
// original function.
int BMC_open(BMC_t* bmc, int reserved, int lists)
{
    hungCallCount += hang == Hang::opening;
    hang.wait(Hang::opening);
    return findReplacedFunction(BMC_open)(bmc, reserved, lists);
}

int BMC_EV_get(BMC_t* bmc, char const* name, void* buffer, unsigned short* size)
{
    hang.wait(Hang::commands);
    return findReplacedFunction(BMC_EV_get)(bmc, name, buffer, size);
}

int BMC_sensor_read(BMC_t* bmc, SDR_entry_t const* sensor, BMC_reading_t* reading)
{
    hang.wait(Hang::commands);
    return findReplacedFunction(BMC_sensor_read)(bmc, sensor, reading);
}

int BMC_ZEL_get_entry(BMC_t* bmc, ZEL_entry_t* entry, int reserved)
{
    hang.wait(Hang::commands);
    return findReplacedFunction(BMC_ZEL_get_entry)(bmc, entry, reserved);
}

int BMC_ZEL_modify_entry(BMC_t* bmc, ZEL_entry_t const* entry)
{
    hang.wait(Hang::changes);
    return findReplacedFunction(BMC_ZEL_modify_entry)(bmc, entry);
}

int BMC_EV_set(BMC_t* bmc, char const* name, void const* buffer, unsigned short size)
{
    hang.wait(Hang::changes);
    return findReplacedFunction(BMC_EV_set)(bmc, name, buffer, size);
}

namespace {

// Makes the BMC hang as long as this object exists.
class HangingBmc {
public:
    explicit HangingBmc(Hang kind) { hang = kind; }
    ~HangingBmc()
    {
        hang = Hang::none;
        hang.notify_all();
    }
};

// Waits at most 20 seconds for alerts that contain these texts.
void expectAlerts(Server& server, std::vector<std::string> const& texts)
{
    std::string alerts;
    auto const deadline = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    for (auto const& text : texts) {
        while (alerts.find(text) == alerts.npos && std::chrono::steady_clock::now() < deadline) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            alerts += server("alerts");
        }
        EXPECT_THAT(alerts, HasSubstr(text));
    }
}

std::string const logPath = R"(ZMV_ZELRecordLog.InstanceID="VRT:ZMV_ZELRecordLog:1")";

// Makes the BMC hang, and then calls the methods that change the event log. Expects that they fail without changing it.
void expectUnchangedLogAfterHang(Hang kind)
{
    Server server("rack-server.json");
    auto const getLog = [] { return machine::Machine::current().getField("/bmc/log"); };
    auto const previousLog = getLog();
    std::vector<std::future<std::string>> results;
    {
        HangingBmc const hangingBmc(kind); // is destroyed before the futures, which wait for their threads
        for (std::string const method : {"RepairAll", "ClearLog"})
            results.push_back(std::async(std::launch::async,
                                         [&server, method] { return server("invoke '" + logPath + "' " + method); }));
        for (auto const& result : results)
            EXPECT_EQ(result.wait_for(std::chrono::minutes(1)), std::future_status::ready);
    }
    for (auto& result : results)
        EXPECT_EQ(result.get(), "error 1 ERR_FAILED: the hardware doesn't respond\n");
    EXPECT_EQ(getLog(), previousLog);
}

// Makes the BMC hang, and then a memory module, a drive and a network port fail. Expects an alert about each of them.
void expectAlertsDuringHang(Hang kind)
{
    Server server("rack-server.json");
    HangingBmc const hangingBmc(kind);
    server("set /memory/modules/1/2/fault 1");
    EXPECT_EQ(server("subscribe"), "");
    auto const runPasses = [&] {
        for (std::string const provider : {"ZMVRilex", "ZMVSASHBA", "ZMVEthernetPort", "ZMVMemory", "ZMVBaseServer"})
            server("pass " + provider);
    };
    runPasses();
    server("set /raid/0b:00.0/drives/0/status 3");
    server("set /host/interfaces/2/link false");
    runPasses();
    // The pass of the memory waits ten seconds for the BMC.
    expectAlerts(server, {"Memory module has failed", "Physical drive status error", "has lost connectivity"});
}

} // namespace

TEST(HangingBmcTest, DoesNotDelayOtherAlertsIfOpeningHangs)
{
    expectAlertsDuringHang(Hang::opening);
    EXPECT_LE(hungCallCount, 3) << "a BMC may handle calls one after another, so only a few threads may wait for it";
}

TEST(HangingBmcTest, DoesNotDelayOtherAlertsIfCommandsHang)
{
    expectAlertsDuringHang(Hang::commands);
}

TEST(HangingBmcTest, DelaysNoResponseForMoreThan20Seconds)
{
    Server server("rack-server.json");
    auto const fans = server("enumerate ZMV_Fan");
    {
        std::vector<std::future<std::string>> responses;
        HangingBmc const hangingBmc(Hang::commands); // is destroyed before the futures, which wait for their threads
        // The first request hangs while it reads the fans. All others have to wait for it.
        for (auto const* command : {"enumerate ZMV_Fan", "enumerate ZMV_Fan", "pass ZMVFan", "pass ZMVFan"}) {
            responses.push_back(std::async(std::launch::async, [&server, command] { return server(command); }));
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
        auto const deadline = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        for (auto& response : responses) {
            ASSERT_EQ(response.wait_until(deadline), std::future_status::ready);
            EXPECT_THAT(response.get(), HasSubstr("error 1 ERR_FAILED: "));
        }
    }
    EXPECT_EQ(server("enumerate ZMV_Fan"), fans);
}

// A client must not receive an error if the method succeeds later.
TEST(HangingBmcTest, DelaysResultOfMethodUntilItHasEnded)
{
    Server server("rack-server.json");
    std::vector<std::future<std::string>> results;
    {
        HangingBmc const hangingBmc(Hang::changes);
        for (int i = 0; i < 5; ++i)
            results.push_back(
                std::async(std::launch::async, [&] { return server("invoke '" + logPath + "' RepairAll"); }));
        std::this_thread::sleep_for(std::chrono::seconds(20)); // One of the calls fails after 15 seconds.
    }
    std::map<std::string, int> counts;
    for (auto& result : results)
        ++counts[result.get()];
    // If more than four calls waited until the BMC responds, the object manager could run out of threads.
    EXPECT_THAT(counts,
                testing::UnorderedElementsAre(testing::Pair("return = 0;\n", 4),
                                              testing::Pair("error 1 ERR_FAILED: the hardware doesn't respond\n", 1)));
}

// A method must not delete new log entries hours later, when its client has already given up.
TEST(HangingBmcTest, PreventsChangesOfEventLogIfOpeningHangs)
{
    expectUnchangedLogAfterHang(Hang::opening);
}

TEST(HangingBmcTest, PreventsChangesOfEventLogIfCommandsHang)
{
    expectUnchangedLogAfterHang(Hang::commands);
}

// If a client excludes a port, the suite also writes this to the BMC.
TEST(HangingBmcTest, DoesNotPreventAlertsAboutPortsIfClientExcludesOne)
{
    Server server("rack-server.json");
    server("subscribe");
    server("pass ZMVEthernetPort");
    auto const memberships = server("names ZMV_EthernetMemberOfCollection");
    std::future<std::string> result;
    {
        HangingBmc const hangingBmc(Hang::changes); // is destroyed before the future, which waits for its thread
        auto const command = "modify '" + memberships.substr(0, memberships.find('\n')) + "' Included=boolean:false";
        result = std::async(std::launch::async, [&server, command] { return server(command); });
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        server("set /host/interfaces/3/link false");
        server("pass ZMVEthernetPort");
        expectAlerts(server, {"has lost connectivity"});
    }
    EXPECT_EQ(result.get(), "");
}

// Ends the simulated object manager while one of its threads waits for the BMC, and then starts it again in the same
// process. The thread continues meanwhile.
TEST(HangingBmcTest, DoesNotPreventShutdown)
{
    for (std::string const command : {"pass ZMVFan", "enumerate ZMV_Fan"}) {
        SCOPED_TRACE(command);
        bool const endsDuringShutdown = command == "pass ZMVFan";
        std::optional<Server> server(std::in_place, "rack-server.json");
        auto const fans = (*server)("enumerate ZMV_Fan");
        std::optional<HangingBmc> hangingBmc(Hang::commands);
        EXPECT_THAT((*server)(command), HasSubstr("error"));
        auto shutdown = std::async(std::launch::async, [&] { server.reset(); });
        if (endsDuringShutdown) {
            std::this_thread::sleep_for(std::chrono::milliseconds(500));
            hangingBmc.reset(); // The pass now sends a status, but the object manager no longer responds.
        }
        ASSERT_EQ(shutdown.wait_for(std::chrono::seconds(10)), std::future_status::ready);
        server.emplace("rack-server.json");
        // The new provider must respond even while a thread of the earlier one still waits for the BMC.
        auto const pass = std::async(std::launch::async, [&] { return (*server)("pass ZMVFan"); });
        EXPECT_EQ(pass.wait_for(std::chrono::seconds(60)), std::future_status::ready);
        (*server)("wait 60"); // Threads that are repeated regularly must notice that their provider has ended.
        hangingBmc.reset();
        EXPECT_EQ((*server)("enumerate ZMV_Fan"), fans);
    }
}

// SFCB ends the process of a provider without ending the provider, if a client has used several of its classes.
TEST(HangingBmcTest, DoesNotPreventEndOfProcessThatReadsMemory)
{
    auto const exitDuringHang = [] {
        // Kill the process before the clock of the simulated server is destroyed. The clock's destructor would wait for
        // threads that still use the clock.
        machine::Clock::current();
        std::atexit([] { raise(SIGKILL); });
        auto& server = *new Server("rack-server.json");
        server("pass ZMVMemory");
        hang = Hang::commands;
        server("wait 120"); // The memory is checked every two minutes.
        alarm(20);          // ends the process if exit() hangs
        std::exit(0);
    };
    EXPECT_EXIT(exitDuringHang(), testing::KilledBySignal(SIGKILL), "");
}

TEST(HangingBmcTest, DoesNotPreventStartOfRegularChecks)
{
    Server server("rack-server.json");
    HangingBmc const hangingBmc(Hang::opening);
    server("set /raid/0b:00.0/drives/0/status 3");
    server("subscribe"); // starts the regular checks
    server("wait 30");
    expectAlerts(server, {"Physical drive status error"});
}

TEST(HangingBmcTest, CompletesPassThatHasWaitedForSlowRequest)
{
    Server server("rack-server.json");
    server("subscribe");
    server("pass ZMVFan");
    server("set '/bmc/sensors/Fan 1/states' 256");
    {
        std::future<std::string> request;
        HangingBmc const hangingBmc(Hang::commands); // is destroyed before the future, which waits for its thread
        request = std::async(std::launch::async, [&] { return server("enumerate ZMV_Fan"); });
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        server("pass ZMVFan");
        std::this_thread::sleep_for(std::chrono::seconds(11));
    }
    expectAlerts(server, {"Fan removed"});
}
