// Tests of the Ethernet adapter on a simulated server. The test in ethernet_host_test.cpp uses the adapter on the real
// machine.
#include "EthernetMRA.h"
#include "Records.h"

#include <Machine.h>
#include <SimulatedOperation.h>

#include <gmock/gmock.h>

#include <cerrno>
#include <memory>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;

namespace {

using Adapter = EthernetAdapterDataObject;
using Port = EthernetPort;
using Status = ZMV::operationalStatus;

// Every test gets a freshly started machine, the same three global lists and a new library. The
// lists are not members of the fixture, so the constructor assigns them again for each test.
// Otherwise entries left by one test would show up in the next.
class EthernetMRATest : public testing::Test {
protected:
    EthernetMRATest()
    {
        // The machine must be started and the lists filled before the factory runs, because the
        // library is built from this state.
        machine.start(std::filesystem::path(MACHINES) / "rack-server.json");
        // ReadsPortFromKernel expects this 9000 as the maximum frame size of vmnic2. vmnic0 has no
        // entry here and is expected to report 1500.
        _ethdata = {{"vmnic2", 9000}};
        _ipv4Addr = {{"vmk0", "192.0.2.10", "255.255.255.0"}};
        _ipv6Addr = {{"vmk0", "2001:db8::10", 64}, {"vmnic2", "2001:db8::20", 48}};
        library.reset(ethernetMRAFactory(logger));
    }

    // Each call reads the records again and returns new copies, so a test sees changes only in
    // adapters that it reads afterwards.
    std::vector<Adapter> readAdapters() { return readAllRecords(*library, logger); }

    // The port is returned by value because the vector is a temporary. at() throws if the adapter
    // or port is missing, which fails the test instead of reading invalid memory.
    Port readPort(size_t adapter, size_t position) { return readAdapters().at(adapter).ports.at(position); }

    Machine& machine = Machine::current();
    Logger logger;
    // Members are destroyed in reverse order, so the library goes before the logger that was
    // passed to its factory.
    std::unique_ptr<EthernetMRA> library;
};

TEST_F(EthernetMRATest, GroupsPortsOfSamePciDevice)
{
    auto const adapters = readAdapters();
    // ASSERT stops the test here if an adapter is missing, because the next lines use the indexes
    // 0 and 1 unchecked.
    ASSERT_EQ(adapters.size(), 2);
    EXPECT_EQ(adapters[0].ports.size(), 2);
    EXPECT_EQ(getValue(adapters[0], &Adapter::getManufacturer), "Acme");
    EXPECT_EQ(getValue(adapters[0], &Adapter::getModel), "NX20 Embedded");
    EXPECT_EQ(getValue(adapters[0], &Adapter::getDriverName), "nx");
    EXPECT_EQ(getValue(adapters[0], &Adapter::getFirmwareVersion), "7.0.1");
    EXPECT_EQ(getValue(adapters[0], &Adapter::getPhysLocStr), "88-FF-01-FF-FF-FF-FF-FF");
    EXPECT_EQ(getValue(adapters[0], &Adapter::getDeviceId), 0x3C4D);
    // Positions in the list count from 0 but port numbers from 1, so position 1 has number 2.
    EXPECT_EQ(getValue(adapters[0].ports[1], &Port::getPortNumber), 2);
    EXPECT_EQ(getValue(adapters[1], &Adapter::getModel), "NX50 10 Gigabit");
    EXPECT_EQ(getValue(adapters[1], &Adapter::getPhysLocStr), "85-FF-01-FF-FF-FF-FF-FF");
}

TEST_F(EthernetMRATest, ReadsPortFromKernel)
{
    auto const copper = readPort(0, 0);
    EXPECT_EQ(getValue(copper, &Port::getOsDeviceName), "vmnic0");
    EXPECT_EQ(getValue(copper, &Port::getPortPciProductStr), "NX20 Gigabit");
    EXPECT_EQ(getValue(copper, &Port::getPermanentAddress), "02:00:5E:10:00:01");
    // The extra parentheses keep the preprocessor from splitting the braced value into several
    // macro arguments.
    EXPECT_EQ(getValue(copper, &Port::getPortPciInfo), (pcidev_t{0, 2, 0, 0}));
    EXPECT_EQ(getValue(copper, &Port::getPortType), EthPortTypeEnum::base1000T);
    // Speeds are in bits per second: 1000BASE-T gives 1'000'000'000.
    EXPECT_EQ(getValue(copper, &Port::getPortSpeed), 1'000'000'000);
    EXPECT_EQ(getValue(copper, &Port::getPortMaxFrameSize), 1500);
    EXPECT_EQ(getValue(copper, &Port::getFullDuplex), true);
    EXPECT_THAT(copper.getCapabilities(), ElementsAre(3));
    EXPECT_THAT(copper.getEnabledCapabilities(), ElementsAre(3));
    // The value is larger than 2^32 (4294967296), so a counter cut to 32 bits would fail here.
    EXPECT_EQ(getValue(copper, &Port::getEthStats).value().bytesReceived, 81604378624);

    auto const fibre = readPort(1, 0);
    EXPECT_EQ(getValue(fibre, &Port::getPortType), EthPortTypeEnum::other);
    EXPECT_EQ(getValue(fibre, &Port::getPortSupportedSpeed), 10'000'000'000);
    EXPECT_EQ(getValue(fibre, &Port::getPortMaxFrameSize), 9000);
    EXPECT_THAT(fibre.getCapabilities(), ElementsAre());
}

// The ports of a network card are PCI functions of the same card, but can have different product names.
TEST_F(EthernetMRATest, FindsProductNameOfEachPciFunction)
{
    // Only function 1 of the card gets new IDs. Function 0 must keep its name, which shows that
    // the name is looked up per function and not per card.
    machine.setField("/pci/02:00.1/deviceId", "0x0410");
    machine.setField("/pci/02:00.1/vendorId", "0x5A56");
    library.reset(ethernetMRAFactory(logger));
    EXPECT_EQ(getValue(readPort(0, 0), &Port::getPortPciProductStr), "NX20 Gigabit");
    EXPECT_EQ(getValue(readPort(0, 1), &Port::getPortPciProductStr), "NX50 10 Gigabit");
}

// Large servers have several PCI segments.
TEST_F(EthernetMRATest, FindsProductNameInOtherPciSegment)
{
    // In a JSON pointer, "~1" stands for a slash inside a key, so the key here is
    // /sys/class/net/vmnic0/device/uevent. In the next lines, "~10001:02:00.0" therefore means a
    // slash followed by 0001:02:00.0.
    machine.setField("/host/files/~1sys~1class~1net~1vmnic0~1device~1uevent", "PCI_SLOT_NAME=0001:02:00.0\n");
    machine.setField("/host/files/~1sys~1bus~1pci~1devices~10001:02:00.0~1vendor", "0x5a56\n");
    machine.setField("/host/files/~1sys~1bus~1pci~1devices~10001:02:00.0~1device", "0x0410\n");
    library.reset(ethernetMRAFactory(logger));
    // vmnic0 has the same bus and device number as before, but in segment 0001. It no longer
    // shares an adapter with its former neighbour and moves to a third adapter at the end, index
    // 2.
    EXPECT_EQ(getValue(readPort(2, 0), &Port::getPortPciProductStr), "NX50 10 Gigabit");
}

// The IP addresses of a virtual interface, such as vmk0, are assigned to the port with the same MAC address.
TEST_F(EthernetMRATest, FindsAddressesAndGatewayOfPort)
{
    auto const firstPort = readPort(0, 0);
    EXPECT_THAT(firstPort.getIPv4Addresses(), ElementsAre(testing::Field(&ipv4Alias_st::address, "192.0.2.10")));
    EXPECT_THAT(firstPort.getIPv6Addresses(), ElementsAre(testing::Field(&ipv6Alias_st::address, "2001:db8::10")));
    auto const route = getValue(firstPort, &Port::getDefaultGateway).value();
    EXPECT_EQ(route.family + " " + route.gateway + " " + route.netmask, "ipv4 192.0.2.1 255.255.255.0");

    // A destination of zeros with prefix length 00 is the default route. The fifth column is the
    // gateway fe80::1 in full hexadecimal form, and the last column names the interface.
    machine.setField("/host/files/~1proc~1net~1ipv6_route",
                     "00000000000000000000000000000000 00 00000000000000000000000000000000 00 "
                     "fe800000000000000000000000000001 00000400 00000002 00000000 00000003   vmnic2\n");
    library->updateAll();
    auto const lastPort = readPort(1, 0);
    EXPECT_THAT(lastPort.getIPv6Addresses(), ElementsAre(testing::Field(&ipv6Alias_st::address, "2001:db8::20")));
    auto const ipv6Route = getValue(lastPort, &Port::getDefaultGateway).value();
    EXPECT_EQ(ipv6Route.family + " " + ipv6Route.gateway, "ipv6 fe80::1");
    // The prefix length 48 comes from the address entry of vmnic2 in the fixture, as the route
    // itself has the prefix length 0.
    EXPECT_EQ(ipv6Route.prefixLength, 48);
    route_t unusedRoute;
    EXPECT_NE(readPort(0, 1).getDefaultGateway(unusedRoute), 0);
}

TEST_F(EthernetMRATest, FindsPortBehindVirtualInterface)
{
    // "/-" appends an element to a JSON array. team0 names vmnic2 first although vmnic1 is
    // expected below, so the order in "lower" must not decide which port is chosen.
    machine.setField("/host/interfaces/-", {{"name", "team0"}, {"lower", {"vmnic2", "vmnic1"}}});
    machine.setField("/host/interfaces/-", {{"name", "bridge0"}, {"lower", {"veth0", "team0"}}});
    machine.setField("/host/interfaces/-", {{"name", "bridge1"}, {"lower", {"vmnic9"}}});
    _ipv6Addr.clear();
    // bridge0 needs two steps: veth0 leads nowhere, but team0 leads to vmnic1. vmk0 is matched by
    // its MAC address. bridge1 and unknown lead to no known port, so their address falls back to
    // the first port, vmnic0.
    struct {
        char const* interface;
        char const* expectedPort;
    } const cases[] = {{"vmnic2", "vmnic2"}, {"team0", "vmnic1"},   {"bridge0", "vmnic1"},
                       {"vmk0", "vmnic0"},   {"bridge1", "vmnic0"}, {"unknown", "vmnic0"}};
    for (auto const& [interface, expectedPort] : cases) {
        _ipv4Addr = {{interface, "192.0.2.10", "255.255.255.0"}};
        library->forceReload();
        library->updateAll();
        // The names are joined, so an address assigned to two ports gives a text such as
        // "vmnic1vmnic2" and one assigned to none gives an empty text. Both fail the comparison.
        std::string portsWithAddress;
        for (auto const& adapter : readAdapters())
            for (auto const& port : adapter.ports)
                if (!port.getIPv4Addresses().empty())
                    portsWithAddress += getValue(port, &Port::getOsDeviceName).value();
        EXPECT_EQ(portsWithAddress, expectedPort) << interface;
    }
}

TEST_F(EthernetMRATest, ReadsIpAddressesFromKernel)
{
    machine.setField("/host/interfaces/-", {{"name", "docker0"}, {"addresses", {"172.17.0.1/16"}}});
    machine.setField("/host/interfaces/1/addresses", {"192.0.2.11/22", "fe80::1/64"});
    readIpAddressesFromKernel();
    ASSERT_EQ(_ipv4Addr.size(), 1) << "only the interface vmk0 has a default gateway";
    EXPECT_EQ(_ipv4Addr[0].name + " " + _ipv4Addr[0].address + " " + _ipv4Addr[0].subnetMask,
              "vmk0 192.0.2.11 255.255.252.0");
    ASSERT_EQ(_ipv6Addr.size(), 1);
    EXPECT_EQ(_ipv6Addr[0].address, "fe80::1");

    machine.setField("/host/interfaces/0/addresses", {"127.0.0.1/8"});
    machine.setField("/host/interfaces/3/addresses", {"192.0.2.12/24"});
    machine.setField("/host/files/~1proc~1net~1route", "");
    machine.setField("/host/files/~1proc~1net~1ipv6_route",
                     "00000000000000000000000000000000 00 00000000000000000000000000000000 00 "
                     "fe800000000000000000000000000001 00000400 00000002 00000000 00000003   vmk0\n");
    readIpAddressesFromKernel();
    EXPECT_EQ(_ipv4Addr.size(), 2) << "an interface with a default gateway is never ignored";
    machine.setField("/host/files/~1proc~1net~1ipv6_route", "");
    readIpAddressesFromKernel();
    ASSERT_EQ(_ipv4Addr.size(), 1) << "an interface that leads to no port is ignored";
    EXPECT_EQ(_ipv4Addr[0].address, "192.0.2.12");
    machine.setField("/failures/interfaces", {{"*", EIO}});
    readIpAddressesFromKernel();
    EXPECT_EQ(_ipv4Addr.size(), 1) << "if the addresses can't be read, the list stays unchanged";
}

// If one copy of a port reads a new status, all copies return this status. The next call of updateAll() still reports
// the change as an event.
TEST_F(EthernetMRATest, SharesLatestStatusBetweenCopiesOfPort)
{
    EXPECT_FALSE(library->ethEventDetected());
    auto const copy = readPort(0, 0);
    struct {
        char const* field;
        Status status;
    } const cases[] = {{"up", Status::dormant}, {"link", Status::error}, {"running", Status::degraded}};
    for (auto const& [field, status] : cases) {
        auto const pointer = std::string("/host/interfaces/2/") + field;
        machine.setField(pointer, false);
        // The refresh happens on a temporary copy, while the check below uses the older one, so
        // the status must be shared between them.
        readPort(0, 0).refresh();
        EXPECT_EQ(getValue(copy, &Port::getPortStatus), status);
        // The refresh has already stored the new status. updateAll() must still notice the
        // difference from its own last run, or the event would be lost.
        library->updateAll();
        EXPECT_TRUE(library->ethEventDetected()) << field;
        // The event lasts for one update: a second run without a change clears it.
        library->updateAll();
        EXPECT_FALSE(library->ethEventDetected()) << field;
        // An empty value takes back the override, so each case starts from the status ok.
        machine.setField(pointer, {});
        library->updateAll();
        EXPECT_EQ(getValue(copy, &Port::getPortStatus), Status::ok);
    }
    machine.setField("/failures/networkRequest", {{"vmnic0", EIO}});
    library->updateAll();
    readPort(0, 0).refresh();
    EXPECT_EQ(getValue(copy, &Port::getPortStatus), Status::ok) << "a single failure doesn't change the status";
    // The status is given up only at the second failing updateAll(). The refresh() in between
    // doesn't count towards this.
    library->updateAll();
    Status status;
    EXPECT_NE(copy.getPortStatus(status), 0);
}

TEST_F(EthernetMRATest, ReloadsPortsIfTheyAreAddedOrRemoved)
{
    machine.setField("/host/interfaces/-", {{"name", "vmk1"}, {"mac", "02:00:5E:10:00:41"}});
    // On Linux, the entry physfn exists only for virtual functions, so its presence matters and
    // not its empty content. It is set before vmnic9 is added.
    machine.setField("/host/files/~1sys~1class~1net~1vmnic9~1device~1physfn", "");
    machine.setField("/host/interfaces/-", {{"name", "vmnic9"}, {"driver", "nxvf"}, {"mac", "02:00:5E:10:00:42"}});
    EXPECT_FALSE(library->forceReload()) << "neither a virtual interface nor a virtual function is a port";

    // A failed read must not look like the removal of all ports.
    machine.setField("/failures/interfaces", {{"*", EIO}});
    EXPECT_FALSE(library->forceReload()) << "the interfaces can't be read";
    machine.setField("/failures/interfaces", {});
    // Replace a network card with another card in the same slot.
    machine.setField("/host/interfaces/4/mac", "02:00:5E:10:00:43");
    // The name of the interface stays the same, so comparing names alone would miss the exchanged
    // card.
    machine.setField("/host/interfaces/4/driverVersion", "9.9");
    EXPECT_TRUE(library->forceReload());
    EXPECT_EQ(getValue(readAdapters().at(1), &Adapter::getDriverVersion), "9.9");
    machine.setField("/host/interfaces/2", {});
    EXPECT_TRUE(library->forceReload());
    // A new library has just read the current interfaces, so an immediate reload finds nothing to
    // change.
    library.reset(ethernetMRAFactory(logger));
    EXPECT_FALSE(library->forceReload());
    EXPECT_EQ(readAdapters().at(0).ports.size(), 1);
}

// A port without a PCI address, such as a USB device, belongs to an adapter of its own at the end of the list.
TEST_F(EthernetMRATest, ListsPortWithoutPciAddress)
{
    // This replaces the whole entry of vmnic0, so no port is added and the first adapter loses
    // one.
    machine.setField("/host/interfaces/2", {{"name", "usb0"}, {"driver", "cdc_ether"}, {"mac", "02:00:5E:10:00:51"}});
    library.reset(ethernetMRAFactory(logger));
    auto const lastAdapter = readAdapters().back();
    EXPECT_EQ(getValue(lastAdapter, &Adapter::getDriverName), "cdc_ether");
    std::string text;
    // Values that can't be determined without a PCI address are reported by a return value other
    // than 0.
    EXPECT_NE(lastAdapter.getModel(text), 0);
    EXPECT_NE(lastAdapter.getHardwareVersion(text), 0);
    EXPECT_NE(lastAdapter.getPhysLocStr(text), 0);
    pcidev_t address;
    EXPECT_NE(lastAdapter.ports.at(0).getPortPciInfo(address), 0);
}

} // namespace
