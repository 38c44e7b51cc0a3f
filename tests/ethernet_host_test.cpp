// Tests the Ethernet adapter on the real machine, by comparing its data with the output of the tools ethtool and ip.
#include "EthernetMRA.h"
#include "Records.h"
#include "shell.h"

#include <Machine.h>

#include <gmock/gmock.h>

using machine::Json;
using testing::HasSubstr;

namespace {

using Port = EthernetPort;

std::string runEthtool(std::string const& arguments)
{
    return runShell("PATH=$PATH:/usr/sbin ethtool " + arguments + " 2>&1").first;
}

// Runs the tool ip and returns the first object that it prints, or an empty object.
Json runIp(std::string const& arguments)
{
    auto const objects = Json::parse(runShell("PATH=$PATH:/usr/sbin ip -json " + arguments).first);
    return objects.empty() ? Json::object() : objects[0];
}

std::string toLowerCase(std::string text)
{
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

// Reads the properties of a port with the tools ethtool and ip, and expects that the adapter has returned the same.
void comparePortWithTools(EthernetAdapterDataObject const& adapter, Port const& port)
{
    using Adapter = EthernetAdapterDataObject;
    auto const name = getValue(port, &Port::getOsDeviceName).value();
    SCOPED_TRACE(name);

    auto const driver = "driver: " + getValue(adapter, &Adapter::getDriverName).value_or("") +
                        "\nversion: " + getValue(adapter, &Adapter::getDriverVersion).value_or("") +
                        "\nfirmware-version: " + getValue(adapter, &Adapter::getFirmwareVersion).value_or("");
    EXPECT_THAT(runEthtool("-i " + name), HasSubstr(driver));
    auto const address = getValue(port, &Port::getPermanentAddress).value_or("00:00:00:00:00:00");
    EXPECT_THAT(runEthtool("-P " + name), HasSubstr(toLowerCase(address)));
    auto const speed = getValue(port, &Port::getPortSpeed).value_or(0) / 1'000'000;
    EXPECT_THAT(runEthtool(name), HasSubstr("Speed: " + (speed ? std::to_string(speed) + "Mb/s" : "Unknown!")));
    auto const status = getValue(port, &Port::getPortStatus);
    bool const detected = status == ZMV::operationalStatus::ok || status == ZMV::operationalStatus::degraded;
    EXPECT_EQ(runEthtool(name).find("Link detected: yes") != std::string::npos, detected);

    auto const link = runIp("-statistics link show dev " + name);
    EXPECT_THAT(port.networkAddresses, testing::ElementsAre(testing::StrCaseEq(link.at("address").get<std::string>())));
    EXPECT_EQ(getValue(port, &Port::getPortMaxFrameSize).value(), link.at("mtu"));
    // The port may receive data during the test. So the value that the tool prints must lie between an earlier and a
    // later value of the adapter.
    EXPECT_LE(port.stats.bytesReceived, link.at("stats64").at("rx").at("bytes"));
    EXPECT_GE(getValue(port, &Port::getEthStats).value().bytesReceived, link.at("stats64").at("rx").at("bytes"));

    std::vector<std::string> addresses;
    for (auto const& alias : port.getIPv4Addresses())
        addresses.push_back(alias.address);
    for (auto const& alias : port.getIPv6Addresses())
        addresses.push_back(alias.address);
    auto const interface = runIp("address show dev " + name);
    for (auto const& entry : interface.at("addr_info"))
        EXPECT_THAT(addresses, testing::Contains(entry.at("local")));
    auto const route = getValue(port, &Port::getDefaultGateway).value_or(route_t());
    auto const family = route.family == "ipv6" ? "-6 " : "-4 ";
    EXPECT_EQ(runIp(family + ("route show default dev " + name)).value("gateway", ""), route.gateway);
}

TEST(EthernetHostTest, AgreesWithToolsOfThisMachine)
{
    Logger logger;
    readIpAddressesFromKernel();
    EthernetMRA library(logger);
    auto const adapters = readAllRecords(library, logger);
    if (adapters.empty())
        GTEST_SKIP() << "This machine has no Ethernet port";
    for (auto const& adapter : adapters)
        for (auto const& port : adapter.ports)
            comparePortWithTools(adapter, port);
}

} // namespace
