// Tests of the functions that read the real machine on which the suite runs. Most other tests use a simulated server
// instead.
#include <host.h>

#include "findReplacedFunction.h"
#include "shell.h"

#include <gmock/gmock.h>

#include <ifaddrs.h>
#include <sched.h>
#include <sys/utsname.h>
#include <unistd.h>

static bool isDriverHanging = false;

// Replaces the function of the C library.
int getifaddrs(ifaddrs** interfaces)
{
    if (isDriverHanging)
        pause();
    return findReplacedFunction(getifaddrs)(interfaces);
}

TEST(HostTest, DescribesThisMachine)
{
    EXPECT_EQ(host::resolvePath("/etc/cim/store"), "/etc/cim/store");
    char name[256];
    utsname system;
    EXPECT_EQ(host::getHostName(name, sizeof name), 0);
    EXPECT_EQ(host::getSystemName(system), 0);
    EXPECT_STREQ(system.nodename, name);
    EXPECT_THAT(host::getNetworkInterfaces(),
                testing::Contains(testing::AllOf(testing::Field(&host::NetworkInterface::name, "lo"),
                                                 testing::Field(&host::NetworkInterface::loopback, true))));
}

// An address can have a label such as "lo:1". The test creates such an address in a network namespace of its own.
TEST(HostTest, FindsAddressesWithLabels)
{
    if (unshare(CLONE_NEWNET) != 0)
        GTEST_SKIP() << "only root can create a network namespace";
    auto const [output, status] = runShell("PATH=$PATH:/usr/sbin; ip address add 192.0.2.1/24 dev lo &&"
                                           " ip address add 192.0.2.2/24 dev lo label lo:1 2>&1");
    ASSERT_EQ(status, 0) << output;
    auto const interfaces = host::getNetworkInterfaces();
    ASSERT_EQ(interfaces.size(), 1);
    EXPECT_THAT(interfaces[0].addresses, testing::ElementsAre(testing::Field(&host::IpAddress::text, "192.0.2.1"),
                                                              testing::Field(&host::IpAddress::text, "192.0.2.2")));
}

TEST(HostTest, DoesNotWaitForHangingNetworkDriver)
{
    isDriverHanging = true;
    EXPECT_THAT(host::getNetworkInterfaces(), testing::IsEmpty());
}
