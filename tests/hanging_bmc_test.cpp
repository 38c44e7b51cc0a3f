// All plug-ins on a server whose BMC hangs from the start on.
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
std::atomic<int> waiting = 0; // for a BMC that hangs when it is opened

// The BMC library's own function, after the hang when it is of this kind.
template <class Function>
Function* original(Hang kind, char const* symbol)
{
    hang.wait(kind);
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, symbol));
}

} // namespace

int BMC_open(BMC_t* bmc, int reserved, int lists)
{
    waiting += hang == Hang::opening;
    return original<decltype(BMC_open)>(Hang::opening, "_Z8BMC_openP5BMC_tii")(bmc, reserved, lists);
}

int BMC_EV_get(BMC_t* bmc, char const* name, void* buffer, unsigned short* size)
{
    return original<decltype(BMC_EV_get)>(Hang::commands, "_Z10BMC_EV_getP5BMC_tPKcPvPt")(bmc, name, buffer, size);
}

int BMC_sensor_read(BMC_t* bmc, SDR_entry_t const* sensor, BMC_reading_t* reading)
{
    return original<decltype(BMC_sensor_read)>(
        Hang::commands, "_Z15BMC_sensor_readP5BMC_tPK11SDR_entry_tP13BMC_reading_t")(bmc, sensor, reading);
}

int BMC_ZEL_get_entry(BMC_t* bmc, ZEL_entry_t* entry, int reserved)
{
    return original<decltype(BMC_ZEL_get_entry)>(Hang::commands,
                                                 "_Z17BMC_ZEL_get_entryP5BMC_tP11ZEL_entry_ti")(bmc, entry, reserved);
}

namespace {

void expectAlertsDuring(Hang kind)
{
    Server server("rack-server.json");
    struct UntilTheEnd {
        ~UntilTheEnd()
        {
            hang = Hang::none;
            hang.notify_all();
        }
    } const itHangs;
    hang = kind;
    server("set /memory/modules/1/2/fault 1");
    EXPECT_EQ(server("subscribe"), "");
    // As the executive calls them.
    auto const pass = [&] {
        std::vector<std::jthread> calls;
        for (std::string const provider : {"ZMVRilex", "ZMVSASHBA", "ZMVEthernetPort", "ZMVMemory", "ZMVBaseServer"})
            calls.emplace_back(
                [&server, provider] { EXPECT_EQ(server("pass " + provider), provider + ": return = 0;\n"); });
    };
    pass();
    server("set /raid/0b:00.0/drives/0/status 3");
    server("set /host/interfaces/2/link false");
    pass();
    auto const alerts = server("alerts");
    for (auto const* broken : {"Memory module has failed", "Physical drive status error", "has lost connectivity"})
        EXPECT_THAT(alerts, HasSubstr(broken));
}

} // namespace

TEST(HangingBmc, HoldsUpNoAlertOfOthersWhenItIsOpened)
{
    expectAlertsDuring(Hang::opening);
    EXPECT_LE(waiting, 3) << "it may serve one after another";
}

TEST(HangingBmc, HoldsUpNoAlertOfOthersWhenItIsAsked)
{
    expectAlertsDuring(Hang::commands);
}
