// Tests the Ethernet adapter on the real machine, by comparing its data with the output of the tools ethtool and ip.
#include "EthernetMRA.h"
#include "Records.h"
#include "shell.h"

#include <Machine.h>
#include <host.h>

#include <gmock/gmock.h>

#include <linux/ethtool.h>
#include <linux/sockios.h>
#include <net/if.h>
#include <sched.h>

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
    if (auto const pci = getValue(port, &Port::getPortPciInfo)) {
        char text[32];
        std::snprintf(text, sizeof text, "%04x:%02x:%02x.%x", pci->segment, pci->bus, pci->device, pci->function);
        EXPECT_THAT(runEthtool("-i " + name), HasSubstr(std::string("bus-info: ") + text));
    }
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

// Reads the link settings of a network interface with the tool ethtool, and expects that the suite reads the same.
void compareLinkSettingsWithEthtool(std::string const& interface)
{
    EthernetState state;
    updateEthernetState(interface, state);
    auto const settings = runEthtool(interface);
    auto const supportedMode = state.maximumSpeed ? std::to_string(*state.maximumSpeed) + "base" : "Not reported";
    EXPECT_THAT(settings, HasSubstr("Supported link modes:   " + supportedMode));
    EXPECT_THAT(settings, HasSubstr("Speed: " + (state.speed ? std::to_string(*state.speed) + "Mb/s" : "Unknown!")));
    auto const* const duplex = !state.fullDuplex ? "Unknown!" : *state.fullDuplex ? "Full" : "Half";
    EXPECT_THAT(settings, HasSubstr(std::string("Duplex: ") + duplex));
    EXPECT_EQ(settings.find("Auto-negotiation: on") != std::string::npos, state.autoNegotiation);
    EXPECT_EQ(settings.find("Port: Twisted Pair") != std::string::npos, state.twistedPair);
}

// The link settings of a TAP device can be set to any values. So this test can also compare settings that no port of
// this machine has.
TEST(EthernetHostTest, AgreesWithEthtoolAboutLinkSettings)
{
    if (unshare(CLONE_NEWNET) != 0 || runShell("PATH=$PATH:/usr/sbin ip tuntap add tap0 mode tap 2>&1").second != 0)
        GTEST_SKIP() << "This user can't create a TAP device";
    std::array<uint32_t, 512> command = {ETHTOOL_GLINKSETTINGS};
    auto* const settings = reinterpret_cast<ethtool_link_settings*>(command.data());
    ifreq request = {.ifr_ifrn = {"tap0"}, .ifr_ifru = {.ifru_data = reinterpret_cast<char*>(command.data())}};
    ASSERT_EQ(host::sendNetworkRequest(SIOCETHTOOL, request), 0);
    auto const maskWords = static_cast<int8_t>(-settings->link_mode_masks_nwords);

    constexpr uint32_t speeds[] = {10, 0, 400000, 0xFFFF, static_cast<uint32_t>(SPEED_UNKNOWN)};
    constexpr uint8_t duplexModes[] = {DUPLEX_HALF, DUPLEX_FULL, DUPLEX_UNKNOWN};
    // Combine each link mode with some of the other settings. Newer versions of Linux may have further link modes.
    constexpr int knownLinkModes = 125;
    for (int mode = 0; mode < std::min(knownLinkModes, 32 * maskWords); ++mode) {
        SCOPED_TRACE(mode);
        command = {ETHTOOL_SLINKSETTINGS, speeds[mode % std::size(speeds)]};
        settings->duplex = duplexModes[mode % std::size(duplexModes)];
        settings->autoneg = mode % 2 ? AUTONEG_ENABLE : AUTONEG_DISABLE;
        settings->port = mode % 2 ? PORT_FIBRE : PORT_TP;
        settings->link_mode_masks_nwords = maskWords;
        settings->link_mode_masks[mode / 32] = 1U << mode % 32;
        ASSERT_EQ(host::sendNetworkRequest(SIOCETHTOOL, request), 0);
        compareLinkSettingsWithEthtool("tap0");
    }
}

} // namespace
