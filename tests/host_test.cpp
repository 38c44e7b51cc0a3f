#include <host.h>

#include <gmock/gmock.h>

#include <sys/utsname.h>

TEST(HostTest, IsTheMachineItRunsOn)
{
    EXPECT_EQ(host::path("/etc/cim/store"), "/etc/cim/store");
    char name[256];
    utsname system;
    EXPECT_EQ(host::getHostName(name, sizeof name), 0);
    EXPECT_EQ(host::getSystemName(system), 0);
    EXPECT_STREQ(system.nodename, name);
    EXPECT_THAT(host::networkInterfaces(),
                testing::Contains(testing::AllOf(testing::Field(&host::NetworkInterface::name, "lo"),
                                                 testing::Field(&host::NetworkInterface::loopback, true))));
}
