// Tests whether the suite reports the state of other hardware while the driver of the network ports hangs.
#include "Server.h"
#include "findReplacedFunction.h"
#include "realTimeLimits.h"

#include <gmock/gmock.h>
#include <host.h>

#include <atomic>
#include <functional>
#include <string>
#include <thread>

using testing::AllOf;
using testing::HasSubstr;

namespace {

std::atomic<bool> isHanging = false;

} // namespace

// Replaces the function of the library ZMVHost. Waits while the driver hangs, and then calls the original function.
int host::sendNetworkRequest(unsigned long request, ifreq& argument)
{
    isHanging.wait(true);
    return findReplacedFunction(host::sendNetworkRequest)(request, argument);
}

// Waits until the condition is true, but at most 20 seconds. This is real time, which the command "wait" doesn't
// simulate.
static void waitUntil(std::function<bool()> const& condition)
{
    for (int i = 0; i < 200 && !condition(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
}

TEST(HangingNetworkTest, DoesNotHideOtherFaults)
{
    Server server("rack-server.json");
    struct HangEnder {
        ~HangEnder() { endHang(); }
        void endHang() const
        {
            isHanging = false;
            isHanging.notify_all();
        }
    } const hangEnder;
    server("run 0");
    isHanging = true;
    server("wait 30");
    server("set '/bmc/sensors/Fan 1/states' 256");
    server("set /raid/0b:00.0/drives/0/status 3");
    server("wait 60");
    // Alerts contain the IP addresses of the server. Reading them fails after a few seconds.
    std::string alerts;
    waitUntil([&] {
        alerts += server("alerts");
        return alerts.find("Fan removed") != alerts.npos && alerts.find("Physical drive") != alerts.npos;
    });
    EXPECT_THAT(alerts, AllOf(HasSubstr("Fan removed"), HasSubstr("Physical drive status error")));
    EXPECT_THAT(alerts, HasSubstr("NetworkAddresses = "));

    auto const getStatuses = [&] { return server("enumerate ZMV_ComputerSystem"); };
    EXPECT_THAT(getStatuses(), HasSubstr(" OperationalStatus = {3, 0, ")) << "the status of the ports is unknown";

    hangEnder.endHang();
    waitUntil([&] {
        server("wait 1");
        return getStatuses().find("{3, 2, ") != std::string::npos;
    });
    EXPECT_THAT(getStatuses(), HasSubstr(" OperationalStatus = {3, 2, "));
}
