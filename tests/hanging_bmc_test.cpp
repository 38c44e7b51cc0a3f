// Tests whether the suite still sends alerts about other hardware while the BMC hangs. The BMC hangs before the
// first pass.
#include "Server.h"

#include <gmock/gmock.h>
#include <orbmc.h>

#include <atomic>
#include <string>
#include <thread>
#include <vector>

#include <dlfcn.h>

using testing::HasSubstr;

namespace {

enum class Hang { none, opening, commands };
std::atomic<Hang> hang = Hang::none;
std::atomic<int> hangingCalls = 0; // calls of BMC_open that have hung

// Waits until the BMC no longer hangs in this way. Returns the function of the BMC library with this mangled name.
template <class Function>
Function* waitForHangAndFindFunction(Hang kind, char const* symbol)
{
    hang.wait(kind);
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, symbol));
}

} // namespace

int BMC_open(BMC_t* bmc, int reserved, int lists)
{
    hangingCalls += hang == Hang::opening;
    return waitForHangAndFindFunction<decltype(BMC_open)>(Hang::opening, "_Z8BMC_openP5BMC_tii")(bmc, reserved, lists);
}

int BMC_EV_get(BMC_t* bmc, char const* name, void* buffer, unsigned short* size)
{
    return waitForHangAndFindFunction<decltype(BMC_EV_get)>(Hang::commands,
                                                            "_Z10BMC_EV_getP5BMC_tPKcPvPt")(bmc, name, buffer, size);
}

int BMC_sensor_read(BMC_t* bmc, SDR_entry_t const* sensor, BMC_reading_t* reading)
{
    return waitForHangAndFindFunction<decltype(BMC_sensor_read)>(
        Hang::commands, "_Z15BMC_sensor_readP5BMC_tPK11SDR_entry_tP13BMC_reading_t")(bmc, sensor, reading);
}

int BMC_ZEL_get_entry(BMC_t* bmc, ZEL_entry_t* entry, int reserved)
{
    return waitForHangAndFindFunction<decltype(BMC_ZEL_get_entry)>(
        Hang::commands, "_Z17BMC_ZEL_get_entryP5BMC_tP11ZEL_entry_ti")(bmc, entry, reserved);
}

namespace {

void expectAlertsDuringHang(Hang kind)
{
    Server server("rack-server.json");
    struct HangEnder {
        ~HangEnder()
        {
            hang = Hang::none;
            hang.notify_all();
        }
    } const hangEnder;
    hang = kind;
    server("set /memory/modules/1/2/fault 1");
    EXPECT_EQ(server("subscribe"), "");
    // Runs the passes at the same time, as the executive does if they take long.
    auto const runPasses = [&] {
        std::vector<std::jthread> threads;
        for (std::string const provider : {"ZMVRilex", "ZMVSASHBA", "ZMVEthernetPort", "ZMVMemory", "ZMVBaseServer"})
            threads.emplace_back(
                [&server, provider] { EXPECT_EQ(server("pass " + provider), provider + ": return = 0;\n"); });
    };
    runPasses();
    server("set /raid/0b:00.0/drives/0/status 3");
    server("set /host/interfaces/2/link false");
    runPasses();
    auto const alerts = server("alerts");
    for (auto const* text : {"Memory module has failed", "Physical drive status error", "has lost connectivity"})
        EXPECT_THAT(alerts, HasSubstr(text));
}

} // namespace

TEST(HangingBmcTest, DoesNotDelayOtherAlertsIfOpeningHangs)
{
    expectAlertsDuringHang(Hang::opening);
    EXPECT_LE(hangingCalls, 3) << "a BMC may handle calls one after another, so only a few threads may wait for it";
}

TEST(HangingBmcTest, DoesNotDelayOtherAlertsIfCommandsHang)
{
    expectAlertsDuringHang(Hang::commands);
}
