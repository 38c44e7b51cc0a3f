// Tests of the Ethernet provider. Two other plug-ins are loaded, too: the base server provider publishes the computer
// system with which the ports are associated, and the fan provider sends alerts, which must contain the IP addresses of
// the server.
#include "ProviderTest.h"
#include "findReplacedFunction.h"

#include <host.h>

#include <atomic>
#include <ctime>
#include <linux/ethtool.h>
#include <linux/sockios.h>
#include <net/if.h>
#include <regex>
#include <thread>
#include <unistd.h>

using machine::Json;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// The server has an embedded adapter with two ports, and an adapter card that reports only a few properties. The IP
// addresses belong to the virtual interface vmk0. This interface uses the first port, which has the same MAC address.
Json const rack = Json::parse(R"json({
    "host": {
        "name": "srv1",
        "interfaces": [
            {"name": "lo", "loopback": true},
            {"name": "vmk0", "mac": "00:1A:2B:3C:4D:5E"},
            {"name": "vmnic0", "mac": "00:1A:2B:3C:4D:5E", "ipv4": false, "pci": "05:00.0", "driver": "nx",
             "driverVersion": "2.1", "firmware": "7.0.1", "speed": 1000, "modes": [3, 5], "wakeOnLan": false,
             "statistics": {"tx_bytes": 5000000000, "rx_crc_errors": 2}},
            {"name": "vmnic1", "mac": "00:1A:2B:3C:4D:5F", "ipv4": false, "pci": "05:00.1", "driver": "nx"},
            {"name": "vmnic2", "mac": "02:00:00:00:00:21", "ipv4": false, "pci": "0b:11.3", "driver": "slot",
             "statistics": {"tx_bytes": 1}}
        ],
        "files": {
            "/proc/net/route": "vmk0 00000000 010200C0 3 0 0 0 00000000\n",
            "/usr/share/misc/pci.ids": "1a2b  Acme\n\t3c4d  NX20 Gigabit\n\t\t1a2b 0001  NX20\n"
        }
    },
    "pci": {
        "05:00.0": {"vendorId": "0x1A2B", "deviceId": "0x3C4D", "subVendorId": "0x1A2B", "subDeviceId": 1, "revisionId": 5},
        "05:00.1": {"vendorId": "0x1A2B", "deviceId": "0x3C4D", "subVendorId": "0x1A2B", "subDeviceId": 1, "revisionId": 5},
        "0b:11.3": {"vendorId": "0x10", "deviceId": 5}
    },
    "smbios": {
        "serverSystemId": {"serverSystemIdStr": "R24"},
        "systemSlots": [{"slotId": 3, "pci": "0b:11.0"}],
        "onboardDevices": [{"instance": 1, "pci": "05:00.0"}]
    },
    "bmc": {"sensors": {"Fan 1": {"kind": "fan"}}},
    "cim": {"instances": [
        {"class": "CIM_EthernetPort", "keys": {"DeviceID": "vmnic1"},
         "properties": {"ElementName": "vmnic1", "ActiveMaximumTransmissionUnit": {"uint64": 9000}}},
        {"class": "VMware_KernelIPProtocolEndpoint", "keys": {"Name": "vmk0", "ProtocolIFType": {"uint16": 4096}, "Id": 1},
         "properties": {"IPv4Address": "192.0.2.10", "SubnetMask": "255.255.255.0"}},
        {"class": "VMware_KernelIPProtocolEndpoint", "keys": {"Name": "vmk0", "ProtocolIFType": {"uint16": 4096}, "Id": 2},
         "properties": {"IPv4Address": "192.0.2.11", "SubnetMask": "255.255.255.0"}},
        {"class": "VMware_KernelIPProtocolEndpoint", "keys": {"Name": "vmk0", "ProtocolIFType": {"uint16": 4097}},
         "properties": {"IPv6Address": "2001:db8::10", "PrefixLength": {"uint8": 64}}},
        {"class": "VMware_KernelIPProtocolEndpoint", "keys": {"Name": "vmk0", "ProtocolIFType": {"uint16": 1}},
         "properties": {}}
    ]}
})json");

// If this is true, the first port gets a link when the suite queries the driver of this port.
std::atomic<bool> isLinkPending = false;

class EthernetTest : public ProviderTest {
protected:
    EthernetTest() : ProviderTest("ZMVEthernetPort", rack) {}

    // Changes a field of a network port. The first port has the number 1. The number 0 is the virtual interface vmk0.
    void setPortField(int port, std::string const& field, std::string const& value)
    {
        EXPECT_EQ(server("set /host/interfaces/" + std::to_string(port + 1) + "/" + field + " " + value), "");
    }

    std::string getStatusOfFirstInstance(std::string const& className)
    {
        return selectProperties({"OperationalStatus"}, getFirstInstance(enumerate(className)));
    }
    std::string getCollectionStatus()
    {
        return selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_EthernetCollection"));
    }
};

std::string removeTime(std::string const& statistics)
{
    return std::regex_replace(statistics, std::regex("    StatisticTime = \"[0-9.+]*\";\n"), "");
}

} // namespace

// Replaces the function of the library ZMVHost.
int host::sendNetworkRequest(unsigned long request, ifreq& argument)
{
    if (request == SIOCETHTOOL && *reinterpret_cast<uint32_t const*>(argument.ifr_data) == ETHTOOL_GLINK &&
        isLinkPending.exchange(false))
        machine::Machine::current().setField("/host/interfaces/2/link", true);
    return findReplacedFunction(host::sendNetworkRequest)(request, argument);
}

TEST_F(EthernetTest, PublishesPortsWithAllProperties)
{
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_EthernetPort")), R"(instance of ZMV_EthernetPort {
    CreationClassName = "ZMV_EthernetPort";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "VRT:ZMV_EthernetPort:1";
    Caption = "NX20 Gigabit";
    ElementName = "NX20 Gigabit";
    TimeOfLastStateChange = "00000000000000.000000:000";
    PermanentAddress = "001A2B3C4D5E";
    Name = "001A2B3C4D5E";
    PortType = 53;
    LinkTechnology = 2;
    PortNumber = 1;
    Description = "Ethernet port 1 on ethernet controller 1";
    MaxSpeed = 1000000000;
    Speed = 1000000000;
    SupportedMaximumTransmissionUnit = 1500;
    ActiveMaximumTransmissionUnit = 1500;
    AutoSense = true;
    RequestedState = 12;
    EnabledState = 5;
    Capabilities = {3};
    CapabilityDescriptions = {"Wake On LAN"};
    EnabledCapabilities = {0};
    NetworkAddresses = {"001A2B3C4D5E"};
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"OK"};
    FullDuplex = true;
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_EthernetCollection")), R"(instance of ZMV_EthernetCollection {
    InstanceID = "VRT:ZMV_EthernetCollection-1";
    Caption = "Ethernet Adapter Collection";
    ElementName = "Ethernet Adapter Collection";
    GroupOperationalStatus = {2};
    GroupStatusDescriptions = {"OK"};
    Description = "This is a collection of all Ethernet Ports.";
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_EthernetPortController")), R"(instance of ZMV_EthernetPortController {
    CreationClassName = "ZMV_EthernetPortController";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "VRT:ZMV_EthernetPortController:1";
    Name = "Ethernet Controller 1";
    Caption = "Ethernet Controller 1";
    Description = "Ethernet Controller 1";
    ElementName = "Ethernet Controller 1";
    ControllerType = 2;
    ExtendedControllerVersion = "5";
    ControllerVersion = 5;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Ethernet Controller Status: OK"};
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_EthernetPortControllerPhysicalPackage")),
              R"(instance of ZMV_EthernetPortControllerPhysicalPackage {
    CreationClassName = "ZMV_EthernetPortControllerPhysicalPackage";
    Tag = "VRT:ZMV_EthernetPortControllerPhysicalPackage:1";
    ElementName = "Ethernet Controller Package";
    Name = "Ethernet Controller Package";
    Manufacturer = "Acme";
    Version = "5";
    Caption = "Controller (2-port): NX20";
    Description = "Controller (2-port): NX20";
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Ethernet Controller Package Status: OK"};
    CanBeFRUed = false;
    PackageType = 1;
    OtherPackageType = "Embedded Controller";
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_EthernetControllerLocation")),
              R"(instance of ZMV_EthernetControllerLocation {
    Name = "EMBEDDED ETHERNET";
    PhysicalPosition = "88-FF-01-FF-FF-FF-FF-FF";
    ElementLocationTagDesc = 18;
    Caption = "Embedded Controller=1";
    Description = "Embedded Controller=1";
    ElementLocationTag = "Embedded Controller=1";
    ElementName = "2 port controller: NX20 Gigabit";
    LocationInformation = {"1"};
    LocationInfoDesc = {12};
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_EthernetPortControllerSoftwareIdentity")),
              R"(instance of ZMV_EthernetPortControllerSoftwareIdentity {
    InstanceID = "VRT:ZMV_EthernetPortControllerSoftwareIdentity:1";
    Caption = "Ethernet Port Controller Driver";
    ElementName = "Ethernet Port Controller Driver";
    Classifications = {2};
    ClassificationDescriptions = {"Ethernet Port Controller Driver"};
    Name = "nx";
    Description = "NX20 Device Driver";
    Manufacturer = "Acme";
    VersionString = "2.1";
    IdentityInfoValue = {"VRT:NX20", "Network"};
    IdentityInfoType = {"CIM:SoftwareFamily", "VRT:SoftwareCategory"};
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_EthernetPortControllerFirmwareIdentity")),
              R"(instance of ZMV_EthernetPortControllerFirmwareIdentity {
    InstanceID = "VRT:ZMV_EthernetPortControllerFirmwareIdentity:1";
    Caption = "Ethernet Port Controller Firmware";
    Classifications = {10};
    ClassificationDescriptions = {"Ethernet Port Controller Firmware"};
    Name = "Ethernet Port Controller Firmware details for NX20";
    Description = "Ethernet Port Controller Firmware details for NX20";
    ElementName = "1a2b:3c4d";
    TargetTypes = {""};
    IdentityInfoValue = {"VRT:NX20", "NIC"};
    IdentityInfoType = {"CIM:SoftwareFamily", "VRT:SoftwareCategory"};
    Manufacturer = "Acme";
    VersionString = "7.0.1";
};
)");
    EXPECT_EQ(removeTime(getFirstInstance(enumerate("ZMV_EthernetStatistics"))),
              R"(instance of ZMV_EthernetStatistics {
    InstanceID = "VRT:ZMV_EthernetStatistics:1";
    Caption = "NX20 Gigabit";
    ElementName = "NX20 Gigabit";
    Description = "Ethernet port 1 on ethernet controller 1";
    SampleInterval = "00000000000000.000000:000";
    BytesTransmitted = 5000000000;
    BytesReceived = 0;
    PacketsTransmitted = 0;
    PacketsReceived = 0;
    AlignmentErrors = 0;
    FCSErrors = 2;
    SingleCollisionFrames = 0;
    MultipleCollisionFrames = 0;
    DeferredTransmissions = 0;
    LateCollisions = 0;
    ExcessiveCollisions = 0;
    InternalMACTransmitErrors = 0;
    InternalMACReceiveErrors = 0;
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_EthernetLANEndpoint")), R"(instance of ZMV_EthernetLANEndpoint {
    CreationClassName = "ZMV_EthernetLANEndpoint";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    Name = "VRT:ZMV_EthernetLANEndpoint:1";
    Caption = "LAN Endpoint(1) for: NX20 Gigabit port 1";
    ElementName = "LAN Endpoint(1) for: NX20 Gigabit port 1";
    Description = "vmnic0";
    MACAddress = "001A2B3C4D5E";
    ProtocolIFType = 6;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"OK"};
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_IPProtocolEndpoint")), R"(instance of ZMV_IPProtocolEndpoint {
    CreationClassName = "ZMV_IPProtocolEndpoint";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    Name = "VRT:ZMV_IPProtocolEndpoint:1";
    AddressOrigin = 0;
    NameFormat = "Opaque Key. Unique scoped instance information 'VRT:ZMV_IPProtocolEndpoint:' concatenated with the class instance id number.";
    IPv4Address = "192.0.2.10";
    SubnetMask = "255.255.255.0";
    ProtocolIFType = 4096;
    ElementName = "IP Protocol Endpoint(1) for: 192.0.2.10";
    Caption = "IP Protocol Endpoint(1) for: 192.0.2.10";
    Description = "192.0.2.10";
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"OK"};
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_EthernetRemoteServiceAccessPoint")),
              R"(instance of ZMV_EthernetRemoteServiceAccessPoint {
    CreationClassName = "ZMV_EthernetRemoteServiceAccessPoint";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    Name = "RemoteServiceAccessPoint: Gateway for vmnic0";
    ElementName = "RemoteServiceAccessPoint: Gateway for vmnic0";
    InfoFormat = 3;
    AccessInfo = "192.0.2.1 Netmask: 255.255.255.0";
    AccessContext = 2;
};
)");
}

// Properties whose values aren't known are missing, empty or "unknown".
TEST_F(EthernetTest, PublishesAdapterAboutWhichLittleIsKnown)
{
    auto const selectFromLastInstance = [&](std::set<std::string> const& properties, std::string const& className) {
        auto const instances = enumerate(className);
        return selectProperties(properties, instances.substr(instances.rfind("instance of")));
    };
    EXPECT_EQ(selectFromLastInstance({"Caption", "Manufacturer", "CanBeFRUed", "PackageType", "OtherPackageType"},
                                     "ZMV_EthernetPortControllerPhysicalPackage"),
              "Manufacturer = \"\";\nCaption = \"1 Port Controller\";\nCanBeFRUed = true;\nPackageType = 9;\n");
    EXPECT_EQ(selectFromLastInstance({"Name", "ElementName", "Caption"}, "ZMV_EthernetControllerLocation"),
              "Name = \"PCISLOT\";\nCaption = \"Ethernet Controller in Slot=3\";\n"
              "ElementName = \"1 port controller: \";\n");
    EXPECT_EQ(selectFromLastInstance({"ElementName", "Name", "VersionString", "IdentityInfoValue"},
                                     "ZMV_EthernetPortControllerFirmwareIdentity"),
              "ElementName = \"10:5\";\nIdentityInfoValue = {\"VRT:Unknown\", \"NIC\"};\n");
    EXPECT_EQ(selectFromLastInstance({"Caption", "Speed", "FullDuplex", "Capabilities"}, "ZMV_EthernetPort"),
              "Caption = \"Ethernet Port\";\nSpeed = 0;\nCapabilities = {0};\n");
    EXPECT_EQ(selectFromLastInstance({"Caption"}, "ZMV_EthernetLANEndpoint"),
              "Caption = \"LAN Endpoint(3) for: port 1\";\n");
    EXPECT_EQ(countInstances("ZMV_EthernetStatistics"), 2);
}

TEST_F(EthernetTest, AssociatesPortsWithTheirPartsAndServer)
{
    auto const getAssociatedClasses = [&](std::string const& object) {
        std::istringstream names(server("associatornames " + object));
        std::multiset<std::string> classes;
        for (std::string name; std::getline(names, name);)
            classes.insert(name.substr(name.find(':') + 1, name.find('.') - name.find(':') - 1));
        return classes;
    };
    using testing::ElementsAre;
    EXPECT_THAT(getAssociatedClasses(getPath("ZMV_EthernetPort")),
                ElementsAre("ZMV_ComputerSystem", "ZMV_EthernetCollection", "ZMV_EthernetLANEndpoint",
                            "ZMV_EthernetPortController", "ZMV_EthernetStatistics"));
    EXPECT_THAT(getAssociatedClasses(getPath("ZMV_EthernetPortController")),
                ElementsAre("ZMV_EthernetPort", "ZMV_EthernetPort", "ZMV_EthernetPortControllerFirmwareIdentity",
                            "ZMV_EthernetPortControllerPhysicalPackage", "ZMV_EthernetPortControllerSoftwareIdentity",
                            "ZMV_PCIDevice", "ZMV_PCIDevice"));
    EXPECT_THAT(getAssociatedClasses(getPath("ZMV_EthernetRemoteServiceAccessPoint")),
                ElementsAre("ZMV_ComputerSystem", "ZMV_IPProtocolEndpoint", "ZMV_IPProtocolEndpoint"));
    EXPECT_THAT(server("associators " + getPath("ZMV_EthernetPort") + " ZMV_EthernetDevice"),
                StartsWith("instance of ZMV_ComputerSystem {"));
    EXPECT_EQ(selectProperties({"IsDefault", "OrderOfAccess"},
                               getFirstInstance(enumerate("ZMV_EthernetRemoteAccessAvailableToIPEndpoint"))),
              "IsDefault = true;\nOrderOfAccess = 0;\n");
}

TEST_F(EthernetTest, SendsAlertsWhenLinkChanges)
{
    struct {
        char const* falseField; // the field that is false; null: all fields are true
        char const* events;
        int status; // of the server: 2: OK, 3: degraded, 6: error
    } const steps[] = {
        {"link", "2 trap 18006 flags 12 status 4", 6},    // The port loses its link.
        {"running", "1", 3},                              // The port has its link again, but can't transfer data.
        {nullptr, "3 trap 18005 flags 8 status 2", 2},    // The port works again.
        {"running", "2 trap 18006 flags 12 status 4", 3}, // The port can't transfer data.
        {"up", "", 2},                                    // The port is switched off. There is no alert for this.
        {"link", "1", 6},                                 // The port is switched on, but has no link.
        {"up", "", 2},                                    // The port is switched off.
        {nullptr, "", 2},                                 // The port is switched on.
    };
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    for (int number = 1; auto const& [falseField, events, status] : steps) {
        for (auto const* field : {"up", "link", "running"})
            setPortField(1, field, "true");
        if (falseField)
            setPortField(1, falseField, "false");
        EXPECT_EQ(runPassAndGetEvents(), events) << number;
        EXPECT_EQ(runPassAndGetEvents(), "") << number;
        auto const value = std::to_string(status);
        EXPECT_EQ(selectProperties({"OperationalStatus"}, enumerate("ZMV_ComputerSystem")),
                  "OperationalStatus = {" + value + ", " + value + "};\n")
            << number++;
    }
}

// To find out whether a port has a link, the suite queries the kernel first, and then the driver. If the link is
// established in between, the two responses contradict each other.
TEST_F(EthernetTest, DetectsLinkThatIsEstablishedDuringPass)
{
    server("subscribe");
    runPassAndGetEvents();
    setPortField(1, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");
    isLinkPending = true;
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 18005 flags 8 status 2");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

TEST_F(EthernetTest, AddsTextsAndSnmpVariablesToAlerts)
{
    server("subscribe");
    runPassAndGetEvents();
    setPortField(1, "link", "false");
    EXPECT_EQ(
        selectProperties({"Description", "AlertingManagedElement", "EventSubCategory", "NetworkAddresses",
                          "tlvHoTrapFlags", "tlvNicIfPhysAdapterSlot", "tlvNiccIfPhysAdapterPort",
                          "tlvSiServerSystemId", "tlvNicIfPhysAdapterStatus", "tlvSePciSlotBoardName",
                          "tlvNicIfPhysAdapterPartNumber", "ipAdEntAddr", "IndicationOIDs"},
                         runPassAndGetAlerts()),
        R"text(Description = "If the Network Interface is a Ethernet Port, the Ethernet Port has transitioned from OK to Error.(Ethernet port 1 on ethernet controller 1)";
AlertingManagedElement = "//srv1/root/vrt:ZMV_EthernetPort.CreationClassName=\"ZMV_EthernetPort\",SystemCreationClassName=\"ZMV_ComputerSystem\",SystemName=\"srv1\",DeviceID=\"VRT:ZMV_EthernetPort:1\"";
EventSubCategory = 11;
NetworkAddresses = {"192.0.2.10", "192.0.2.11", "2001:db8::10"};
tlvHoTrapFlags = 12;
tlvNicIfPhysAdapterSlot = 1;
tlvNiccIfPhysAdapterPort = 1;
tlvSiServerSystemId = "R24";
tlvNicIfPhysAdapterStatus = 4;
tlvSePciSlotBoardName = "NX20";
tlvNicIfPhysAdapterPartNumber = "None";
ipAdEntAddr = "192.0.2.10";
IndicationOIDs = {"1.3.6.1.4.1.32473.0.18006", "", "", "1.3.6.1.4.1.32473.18.2.3.1.1.5.1", "1.3.6.1.4.1.32473.18.2.3.1.1.10.1", "1.3.6.1.4.1.32473.2.2.4.17", "1.3.6.1.4.1.32473.18.2.3.1.1.14.1", "1.3.6.1.4.1.32473.1.2.13.1.1.5.5.0", "1.3.6.1.4.1.32473.18.2.3.1.1.32.1", "1.3.6.1.2.1.4.20.1.1"};
)text");

    // Port 3 of the server is port 1 of its adapter. The alert contains both numbers.
    setPortField(3, "link", "false");
    EXPECT_THAT(runPassAndGetAlerts(), testing::AllOf(HasSubstr("tlvNiccIfPhysAdapterPort = 1;\n"),
                                                      HasSubstr("\"1.3.6.1.4.1.32473.18.2.3.1.1.14.3\"")));
}

TEST_F(EthernetTest, SendsNoAlertsForChangesBeforeClientSubscribes)
{
    runPassAndGetEvents();
    setPortField(1, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {6};\n");
    EXPECT_THAT(selectProperties({"TimeOfLastStateChange"}, getFirstInstance(enumerate("ZMV_EthernetPort"))),
                HasSubstr("\"20"));
    server("modify " + getPath("ZMV_EthernetMemberOfCollection", 2) + " Included=boolean:false");
    server("set /host/interfaces/4 null"); // Removes the port that the client has excluded.
    runPassAndGetEvents();
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

// A port becomes degraded if it has a link but can't transfer data. Until the next pass, the port and its LAN endpoint
// are published as failed. The pass corrects the status of the port, but not that of the LAN endpoint.
TEST_F(EthernetTest, PublishesDegradedPortAsFailedUntilNextPass)
{
    EXPECT_EQ(getStatusOfFirstInstance("ZMV_EthernetPort"), "OperationalStatus = {2};\n");
    EXPECT_EQ(getStatusOfFirstInstance("ZMV_EthernetLANEndpoint"), "OperationalStatus = {2};\n");
    setPortField(1, "running", "false");
    EXPECT_EQ(getStatusOfFirstInstance("ZMV_EthernetPort"), "OperationalStatus = {6};\n");
    EXPECT_EQ(getStatusOfFirstInstance("ZMV_EthernetLANEndpoint"), "OperationalStatus = {6};\n");
    runPassAndGetEvents();
    EXPECT_EQ(getStatusOfFirstInstance("ZMV_EthernetPort"), "OperationalStatus = {3};\n");
    EXPECT_EQ(getStatusOfFirstInstance("ZMV_EthernetLANEndpoint"), "OperationalStatus = {6};\n");
    setPortField(1, "running", "true");
    EXPECT_EQ(getStatusOfFirstInstance("ZMV_EthernetPort"), "OperationalStatus = {2};\n");
    EXPECT_EQ(getStatusOfFirstInstance("ZMV_EthernetLANEndpoint"), "OperationalStatus = {2};\n");
}

TEST_F(EthernetTest, ExcludesPortFromStatusAndAlertsIfClientRequestsIt)
{
    runPassAndGetEvents();
    EXPECT_EQ(server("modify " + getPath("ZMV_EthernetMemberOfCollection", 2) + " Included=boolean:false"), "");
    EXPECT_THAT(server("show /bmc/variables/XRHVM4"), StartsWith("\"FB FF"));
    EXPECT_EQ(runPassAndGetEvents(), "") << "no client has subscribed to alerts";
    server("subscribe");
    EXPECT_EQ(selectProperties({"PerceivedSeverity", "EventID", "AlertType", "ProviderName", "AlertingManagedElement",
                                "OtherEventCategory", "EventSubCategory"},
                               runPassAndGetAlerts()),
              "PerceivedSeverity = 2;\nEventID = \"1\";\nAlertType = 7;\nProviderName = \"JQ Consolidated Status\";\n"
              "AlertingManagedElement = \"//srv1/root/vrt:ZMV_EthernetCollection.InstanceID="
              "\\\"VRT:ZMV_EthernetCollection-1\\\"\";\n"
              "OtherEventCategory = \"Consolidated Status Policy Changed\";\n");
    EXPECT_EQ(runPassAndGetEvents(), "");

    setPortField(3, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {2};\n");
    EXPECT_EQ(server("modify " + getPath("ZMV_EthernetMemberOfCollection", 2) + " Included=boolean:true"), "");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {6};\n"); // The status changes without a pass.
}

TEST_F(EthernetTest, KeepsPortIncludedIfChoiceCantBeStored)
{
    auto const file = machine::Machine::current().getRootFolder() / "etc/cim/ZMVEthernetPort.txt";
    std::filesystem::create_directories(file);
    server("set /bmc/reachable false");
    EXPECT_EQ(countInstances("ZMV_EthernetPort"), 3);
    auto const excludeCommand = "modify " + getPath("ZMV_EthernetMemberOfCollection", 1) + " Included=boolean:false";
    EXPECT_THAT(server(excludeCommand), StartsWith("error 1 "));
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_EthernetMemberOfCollection")),
              "Included = true;\nIncluded = true;\nIncluded = true;\n");
    std::filesystem::remove(file);
    runPassAndGetEvents();
    EXPECT_EQ(server(excludeCommand), "");
    std::filesystem::remove(file);
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_EthernetMemberOfCollection")),
              "Included = true;\nIncluded = false;\nIncluded = true;\n");
}

// Clients can choose which ports are included in the status. The provider stores these choices together with the host
// name. With DHCP, the host may get its name after the provider has started. The choices must still apply then.
TEST_F(EthernetTest, KeepsExcludedPortsWhenHostNameChanges)
{
    std::string const enumerateChoices = "enumerate ZMV_EthernetMemberOfCollection\n";
    std::string const setHostName = "pass ZMVEthernetPort\nset /host/name '\"srv1\"'\npass ZMVEthernetPort\n";
    auto const makeChoiceCommand = [this](std::string const& host, int port, std::string const& included) {
        auto const member = getPath("ZMV_EthernetMemberOfCollection", port - 1);
        return "modify " + std::regex_replace(member, std::regex("srv1"), host) + " Included=boolean:" + included +
               "\n";
    };
    auto const formatInclusions = [](std::string const& port1, std::string const& port2, std::string const& port3) {
        return "Included = " + port1 + ";\nIncluded = " + port2 + ";\nIncluded = " + port3 + ";\n";
    };
    for (auto const& [isBmcReachable, initialHostName] : {std::pair(true, "localhost"), std::pair(false, "")}) {
        auto description = rack;
        description["host"]["name"] = initialHostName;
        description["bmc"]["reachable"] = isBmcReachable;
        auto const root = machine::Machine::current().getRootFolder() / "server";
        std::filesystem::remove_all(root);
        auto const runAndGetInclusions = [&](std::string const& commands) {
            return selectProperties({"Included"}, runInNewProcess(description, commands));
        };

        EXPECT_EQ(runAndGetInclusions(setHostName + makeChoiceCommand("srv1", 2, "false") +
                                      makeChoiceCommand("srv1", 3, "false")),
                  "");
        auto const inclusions = formatInclusions("true", "false", "false");
        EXPECT_EQ(runAndGetInclusions(enumerateChoices + setHostName + enumerateChoices), inclusions + inclusions);

        // To store the choices, the provider writes a new file with this name, and then renames it. A folder with the
        // same name prevents this.
        auto const obstacle = root / "etc/cim/ZMVEthernetPort.txt.new";
        std::filesystem::create_directory(obstacle);
        EXPECT_EQ(runAndGetInclusions(setHostName + enumerateChoices), inclusions);
        std::filesystem::remove(obstacle);

        EXPECT_EQ(runAndGetInclusions("set /host/interfaces/4 null\n" + makeChoiceCommand(initialHostName, 2, "true") +
                                      setHostName),
                  "");
        description["host"]["name"] = "srv1";
        EXPECT_EQ(runAndGetInclusions(enumerateChoices), formatInclusions("true", "true", "false"));
        std::ifstream store(root / "etc/cim/ZMVEthernetPort.txt");
        EXPECT_EQ(countOccurrences("\n", std::string(std::istreambuf_iterator<char>(store), {})),
                  isBmcReachable ? 3 : 2);
    }
}

TEST_F(EthernetTest, SendsHeartbeatsIfFlagFileExistsAtStart)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can create the flag file";
    server(R"(set '/host/files/~1tmp~1ZMV.heartbeats' '""')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "100");
}

// Clients can exclude a port from the status. The provider stores this choice for the number of the port. The numbers
// of existing ports can change when a port is added, so the choice may apply to a different port later.
TEST_F(EthernetTest, UpdatesPortsWhenTheyAreAddedOrRemoved)
{
    runPassAndGetEvents();
    getChangedInstanceCounts();
    server("modify " + getPath("ZMV_EthernetMemberOfCollection", 2) + " Included=boolean:false");
    server("subscribe");
    server(R"(set /host/interfaces/- '{"name": "vmnic3", "driver": "nx", "pci": "04:00.0", "ipv4": false}')");
    setPortField(3, "link", "false");
    // The first alert reports that a client has excluded a port. The second alert reports that a port has lost its
    // link.
    EXPECT_EQ(runPassAndGetEvents(), "1, 2 trap 18006 flags 12 status 4");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getChangedInstanceCounts(),
              "3 EthernetPortController EthernetPortControllerPhysicalPackage EthernetControllerLocation "
              "EthernetPortControllerSoftwareIdentity EthernetPortControllerFirmwareIdentity "
              "EthernetElementFirmwareIdentity EthernetElementSoftwareIdentity "
              "EthernetControllerPhysicalPackageEthernetControllerLocation "
              "EthernetControllerPhysicalPackageEthernetController, "
              "4 EthernetPort EthernetPortControllerPCIDevice EthernetPortControllerEthernetPort "
              "EthernetDevice EthernetMemberOfCollection");
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_EthernetMemberOfCollection")),
              "Included = true;\nIncluded = true;\nIncluded = false;\nIncluded = true;\n");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {6};\n");

    // The last of the four ports is vmnic2, which has no link. Remove vmnic2 and add vmnic4, so that vmnic1 becomes the
    // last port. Then vmnic1 loses its link. An alert must be sent, although the last port had no link before, either.
    server(R"(set /host/interfaces/4 '{"name": "vmnic4", "driver": "nx", "pci": "03:00.0", "ipv4": false}')");
    setPortField(2, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");

    server("set /host/interfaces '[]'"); // The suite treats an empty list like a failed reading.
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_EthernetPort"), 4);
    server(R"(set /host/interfaces '[{"name": "lo", "loopback": true}]')");
    EXPECT_EQ(server("pass ZMVEthernetPort"), "ZMVEthernetPort: return = 1;\n");
    EXPECT_EQ(countInstances("ZMV_EthernetPort") + countInstances("ZMV_EthernetCollection"), 0);
}

// The status of a port becomes unknown after two failed readings in a row. If the port was faulty before, the status of
// the collection still includes this fault.
TEST_F(EthernetTest, ReportsUnknownStatusOfPortAfterTwoFailedReadingsInARow)
{
    auto const getPortStatus = [&](int index) {
        return selectProperties({"OperationalStatus"}, server("get " + getPath("ZMV_EthernetPort", index)));
    };
    server("subscribe");
    runPassAndGetEvents();
    server(R"(set /failures '{"networkRequest": {"vmnic1": 19}}')");
    setPortField(1, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");
    EXPECT_EQ(getPortStatus(1), "OperationalStatus = {2};\n");
    setPortField(1, "link", "true");
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 18005 flags 8 status 2");
    EXPECT_EQ(getPortStatus(1), "OperationalStatus = {0};\n");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {0};\n");
    EXPECT_EQ(countInstances("ZMV_EthernetLANEndpoint"), 3);

    server("set /failures null");
    setPortField(2, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");
    server(R"(set /failures '{"networkRequest": {"vmnic1": 19}}')");
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getPortStatus(1), "OperationalStatus = {0};\n");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {6};\n");
    server("set /failures null");
    setPortField(2, "link", "true");
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 18005 flags 8 status 2");

    server("set /host/interfaces/2 null"); // The removed port remains published until the next pass.
    EXPECT_EQ(
        selectProperties({"NetworkAddresses", "OperationalStatus"}, getFirstInstance(enumerate("ZMV_EthernetPort"))),
        "NetworkAddresses = {\"001A2B3C4D5E\"};\nOperationalStatus = {0};\n");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {2};\n")
        << "only passes update the status of the collection";
}

// After an address has been removed, its instance is published with an empty address until the next pass. The instance
// must not omit the property for the address. Otherwise, reading the addresses for an alert would fail, and the alert
// would contain none of the server's addresses.
TEST_F(EthernetTest, PublishesCurrentIpAddresses)
{
    auto const secondEndpoint = getPath("ZMV_IPProtocolEndpoint", 1);
    auto const getAddressAndName = [&] {
        return selectProperties({"IPv4Address", "ElementName"}, server("get " + secondEndpoint));
    };
    EXPECT_EQ(getAddressAndName(),
              "IPv4Address = \"192.0.2.11\";\nElementName = \"IP Protocol Endpoint(2) for: 192.0.2.11\";\n");
    server("set /cim/instances/2/properties/IPv4Address '\"192.0.2.12\"'");
    EXPECT_EQ(getAddressAndName(),
              "IPv4Address = \"192.0.2.12\";\nElementName = \"IP Protocol Endpoint(2) for: 192.0.2.12\";\n");
    server("set /cim/instances/2 null");
    EXPECT_EQ(getAddressAndName(), "IPv4Address = \"\";\nElementName = \"IP Protocol Endpoint(2) for: \";\n");
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Description"}, enumerate("ZMV_IPProtocolEndpoint")),
              "Description = \"192.0.2.10\";\nDescription = \"2001:db8::10\";\n");
}

// A server may get its IP addresses after the provider has started, and may lose them together with a link. Alerts must
// contain the new addresses, and must also be sent if there are no addresses.
TEST_F(EthernetTest, UpdatesIpAddressesWhenTheyAreAddedOrRemoved)
{
    auto const addresses = server("show /cim/instances");
    server("set /cim/instances '[]'");
    server("subscribe");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_IPProtocolEndpoint") + countInstances("ZMV_EthernetRemoteServiceAccessPoint"), 0);
    server("set /cim/instances '" + addresses + "'");
    server(R"(set /failures '{"networkRequest": {"vmnic0": 19}}')"); // The port doesn't respond.
    runPassAndGetEvents();
    server("set /failures null");
    EXPECT_EQ(countInstances("ZMV_EthernetRemoteAccessAvailableToIPEndpoint"), 2);
    setPortField(2, "link", "false");
    EXPECT_THAT(runPassAndGetAlerts(), HasSubstr("NetworkAddresses = {\"192.0.2.10\", "));

    server("set /cim/instances '[]'");
    setPortField(1, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");
    EXPECT_EQ(
        countInstances("ZMV_IPProtocolEndpoint") + countInstances("ZMV_EthernetRemoteAccessAvailableToIPEndpoint"), 0);
}

// First, the interface with the IP addresses loses its only port. Later, the addresses can't be read from the object
// manager any more.
TEST_F(EthernetTest, KeepsLastKnownIpAddressesInAlerts)
{
    server("subscribe");
    runPassAndGetEvents();
    setPortField(0, "mac", R"('"00:1A:2B:3C:4D:77"')");
    setPortField(0, "lower", R"('["vmnic0"]')");
    server("set /host/interfaces/2 null");
    runPassAndGetEvents();
    server(R"(set /failures '{"enumerateInstances": {"VMware_KernelIPProtocolEndpoint": 1}}')");
    setPortField(1, "link", "false");
    EXPECT_EQ(selectProperties({"NetworkAddresses"}, runPassAndGetAlerts()),
              "NetworkAddresses = {\"192.0.2.10\", \"192.0.2.11\", \"2001:db8::10\"};\n");
}

// In each case, a different reading operation fails when the provider starts. Changes of other ports must still raise
// alerts. Once the operation succeeds, the provider must publish the missing data.
TEST(EthernetStartTest, PublishesMissingDataOnceItCanBeRead)
{
    auto const getInstances = [](Server& server) {
        std::string instances;
        for (auto const* name :
             {"Port", "PortController", "ControllerLocation", "PortControllerSoftwareIdentity", "LANEndpoint",
              "MemberOfCollection", "Collection", "PortControllerPCIDevice", "RemoteAccessAvailableToIPEndpoint"})
            instances += server(std::string("enumerate ZMV_Ethernet") + name);
        return std::regex_replace(instances + server("enumerate ZMV_IPProtocolEndpoint"),
                                  std::regex("TimeOfLastStateChange = .*\n"), "");
    };
    std::string expectedInstances;
    {
        Server server(rack);
        expectedInstances = getInstances(server);
    }
    struct {
        char const* operation;
        char const* target;
    } const cases[] = {{"interfaces", "*"},
                       {"networkRequest", "vmnic0"},
                       {"networkRequest", "vmk0"},
                       {"enumerateInstances", "CIM_EthernetPort"},
                       {"enumerateInstances", "VMware_KernelIPProtocolEndpoint"}};
    for (auto const& [operation, target] : cases) {
        auto description = rack;
        description["failures"][operation][target] = 19;
        Server server(description);
        server("subscribe");
        server("pass ZMVEthernetPort");
        EXPECT_EQ(countOccurrences("instance of", server("enumerate ZMV_EthernetPort")), 3) << operation << target;
        server("set /failures null");
        server("set /host/interfaces/3/link false");
        server("pass ZMVEthernetPort");
        EXPECT_EQ(summarizeEvents(server("alerts")), "2 trap 18006 flags 12 status 4") << operation << target;
        server("set /host/interfaces/3/link true");
        server("pass ZMVEthernetPort");
        EXPECT_EQ(getInstances(server), expectedInstances) << operation << target;
    }

    auto description = rack;
    description["host"]["interfaces"][3].erase("pci");
    Server server(description);
    server("pass ZMVEthernetPort");
    server(R"(set /host/interfaces/3/pci '"05:00.1"')");
    server("pass ZMVEthernetPort");
    EXPECT_EQ(getInstances(server), expectedInstances) << "the PCI address can be read later";
}

// Some hosts publish their IP addresses as CIM instances. An ordinary Linux host doesn't, so the suite must read the
// addresses from the kernel.
TEST(EthernetAddressTest, IsReadFromKernelIfHostHasNoCimModel)
{
    auto description = rack;
    description.erase("cim");
    description["host"]["interfaces"][3]["addresses"] = {"192.0.2.44/24"};
    Server server(description);
    EXPECT_EQ(selectProperties({"IPv4Address", "SubnetMask"}, server("enumerate JQ_IPProtocolEndpoint")),
              "IPv4Address = \"192.0.2.44\";\nSubnetMask = \"255.255.255.0\";\n");
    EXPECT_EQ(
        selectProperties({"ActiveMaximumTransmissionUnit"}, getFirstInstance(server("enumerate ZMV_EthernetPort"))),
        "ActiveMaximumTransmissionUnit = 1500;\n");
}

// On a server with virtual machines, the first port is often reserved for them. It only has link-local addresses.
TEST(EthernetAddressTest, IsNotLinkLocalInAlertsIfServerHasOtherAddresses)
{
    auto description = rack;
    description.erase("cim");
    description["host"]["interfaces"][2]["addresses"] = {"169.254.1.1/16", "fe80::1/64"};
    description["host"]["interfaces"][3]["addresses"] = {"192.0.2.44/24", "fe80::2/64"};
    Server server(description);
    server("subscribe");
    server("pass");
    server("set /host/interfaces/4/link false");
    server("pass ZMVEthernetPort");
    EXPECT_THAT(selectProperties({"NetworkAddresses", "ipAdEntAddr"}, server("alerts")),
                testing::EndsWith("NetworkAddresses = {\"192.0.2.44\", \"169.254.1.1\", \"fe80::1\", \"fe80::2\"};\n"
                                  "ipAdEntAddr = \"192.0.2.44\";\n"));
}

// Before an alert of any provider is sent, the IP addresses of the server are read from the Ethernet provider. This
// must not cause a deadlock. Each alert must contain the addresses, and each request must find all ports.
TEST_F(EthernetTest, HandlesConcurrentRequests)
{
    server("subscribe");
    runPassAndGetEvents();
    auto const member = getPath("ZMV_EthernetMemberOfCollection");
    auto const address = getPath("ZMV_IPProtocolEndpoint");
    auto const card = server("show /host/interfaces/4");
    std::atomic<int> errors = 0;
    auto const repeatInThread = [&](std::vector<std::string> const& commands) {
        return std::jthread([&, commands] {
            for (int i = 0; i < 30; ++i)
                for (auto const& command : commands)
                    errors += server(command).starts_with("error");
        });
    };
    {
        std::jthread const threads[] = {
            repeatInThread({"pass ZMVEthernetPort"}),
            repeatInThread(
                {"set /host/interfaces/2/link false", "pass ZMVEthernetPort", "set /host/interfaces/2/link true"}),
            repeatInThread(
                {"set /host/interfaces/4 null", "pass ZMVEthernetPort", "set /host/interfaces/- '" + card + "'"}),
            repeatInThread({"set '/bmc/sensors/Fan 1/states' 16", "pass ZMVFan", "set '/bmc/sensors/Fan 1/states' 1"}),
            repeatInThread(
                {"modify " + member + " Included=boolean:false", "modify " + member + " Included=boolean:true"}),
            repeatInThread({"get " + address, "associators " + address, "enumerate ZMV_EthernetStatistics"}),
            std::jthread([&] {
                for (int i = 0; i < 100; ++i)
                    errors += countInstances("ZMV_EthernetPort") < 2;
            }),
        };
    }
    EXPECT_EQ(errors, 0);
    auto const alerts = server("alerts");
    EXPECT_GT(countOccurrences("instance of ZMV_FanIndication", alerts), 0);
    EXPECT_GT(countOccurrences("instance of ZMV_EthernetIndication", alerts), 0);
    EXPECT_EQ(countOccurrences("NetworkAddresses = {\"192.0.2.10\", \"192.0.2.11\", \"2001:db8::10\"}", alerts),
              countOccurrences("instance of ", alerts));
}

TEST(EthernetAddressTest, IsReadFromKernelIfCimModelCantBeRead)
{
    auto description = rack;
    description["host"]["interfaces"][1]["addresses"] = {"192.0.2.55/24"};
    description["failures"]["enumerateInstances"] = {{"VMware_KernelIPProtocolEndpoint", 5}, {"CIM_EthernetPort", 5}};
    Server server(description);
    EXPECT_EQ(selectProperties({"IPv4Address"}, server("enumerate JQ_IPProtocolEndpoint")),
              "IPv4Address = \"192.0.2.55\";\n");
    EXPECT_EQ(server("pass ZMVEthernetPort"), "ZMVEthernetPort: return = 0;\n");
}

// A port loses its link while a pass sends the alerts about other ports. The link is restored before the next pass.
// After that pass, the status of the collection of all ports must be OK.
TEST(EthernetLinkTest, CanBeLostBrieflyWhileAlertsAreSent)
{
    auto description = rack;
    auto& interfaces = description["host"]["interfaces"];
    interfaces = Json::array();
    for (int i = 0; i < 50; ++i)
        interfaces.push_back({{"name", "vmnic" + std::to_string(i)}, {"driver", "nx"}, {"link", i == 49}});
    Server server(description);
    server("subscribe");
    server("pass ZMVEthernetPort");
    for (int i = 0; i < 49; ++i)
        server("set /host/interfaces/" + std::to_string(i) + "/link true");
    {
        std::jthread const pass([&] { server("pass ZMVEthernetPort"); });
        while (server("alerts") == "no alerts\n")
            std::this_thread::yield();
        server("set /host/interfaces/49/link false");
    }
    server("set /host/interfaces/49/link true");
    server("pass ZMVEthernetPort");
    EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, server("enumerate ZMV_EthernetCollection")),
              "GroupOperationalStatus = {2};\n");
}

// Starts a server with the given number of ports, and sends several requests to its Ethernet provider. Returns the
// processor time that the start and the requests have needed.
double measureProcessorTime(int ports)
{
    auto description = rack;
    auto& interfaces = description["host"]["interfaces"];
    interfaces = {{{"name", "lo"}, {"loopback", true}}};
    for (int i = 0; i < ports; ++i) {
        auto const name = "vmnic" + std::to_string(i);
        auto const mac = "020000" + std::to_string(100000 + i);
        interfaces.push_back({{"name", name}, {"mac", mac}, {"driver", "nx"}, {"addresses", {"192.0.2.1/24"}}});
    }
    auto const startTime = std::clock();
    description.erase("cim");
    Server server(description);
    server("pass ZMVEthernetPort");
    EXPECT_EQ(countOccurrences("\n", server("names ZMV_IPProtocolEndpoint")), ports);
    for (auto const* command :
         {"enumerate ZMV_EthernetPort", "enumerate ZMV_IPProtocolEndpoint", "enumerate ZMV_EthernetMemberOfCollection"})
        server(command);
    return static_cast<double>(std::clock() - startTime);
}

TEST(EthernetPerformanceTest, NeedsNoMoreTimePerPortOnServersWithManyPorts)
{
    measureProcessorTime(1); // The first server of a process needs additional time to load the plug-ins.
    auto const timeForOnePort = measureProcessorTime(1);
    EXPECT_LT(measureProcessorTime(256), 256 * timeForOnePort);
}
