// The Ethernet plug-in, beside those of the base server and of the fans.
#include "ProviderTest.h"

#include <atomic>
#include <ctime>
#include <regex>
#include <thread>
#include <unistd.h>

using machine::Json;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// Two ports of an embedded adapter, the first of which carries the addresses, and a card of which little is known.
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
         "properties": {"IPv6Address": "2001:db8::10", "PrefixLength": {"uint16": 64}}},
        {"class": "VMware_KernelIPProtocolEndpoint", "keys": {"Name": "vmk0", "ProtocolIFType": {"uint16": 1}},
         "properties": {}}
    ]}
})json");

class Ethernet : public ProviderTest {
protected:
    Ethernet() : ProviderTest("ZMVEthernetPort", rack) {}

    // A fact of a port, counted from 1.
    void set(int port, std::string const& fact, std::string const& value)
    {
        EXPECT_EQ(server("set /host/interfaces/" + std::to_string(port + 1) + "/" + fact + " " + value), "");
    }

    std::string statusOf(std::string const& className)
    {
        return selectProperties({"OperationalStatus"}, getFirstInstance(enumerate(className)));
    }
    std::string status() { return selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_EthernetCollection")); }
};

std::string withoutTime(std::string const& statistics)
{
    return std::regex_replace(statistics, std::regex("    StatisticTime = \"[0-9.+]*\";\n"), "");
}

} // namespace

TEST_F(Ethernet, IsPublished)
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
    EXPECT_EQ(withoutTime(getFirstInstance(enumerate("ZMV_EthernetStatistics"))),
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

// What can't be had is left out or unknown.
TEST_F(Ethernet, TellsLittleOfAnAdapterThatNobodyKnows)
{
    auto const second = [&](std::set<std::string> const& properties, std::string const& className) {
        auto const all = enumerate(className);
        return selectProperties(properties, all.substr(all.rfind("instance of")));
    };
    EXPECT_EQ(second({"Caption", "Manufacturer", "CanBeFRUed", "PackageType", "OtherPackageType"},
                     "ZMV_EthernetPortControllerPhysicalPackage"),
              "Manufacturer = \"\";\nCaption = \"1 Port Controller\";\nCanBeFRUed = true;\nPackageType = 9;\n");
    EXPECT_EQ(second({"Name", "ElementName", "Caption"}, "ZMV_EthernetControllerLocation"),
              "Name = \"PCISLOT\";\nCaption = \"Ethernet Controller in Slot=3\";\n"
              "ElementName = \"1 port controller: \";\n");
    EXPECT_EQ(second({"ElementName", "Name", "VersionString", "IdentityInfoValue"},
                     "ZMV_EthernetPortControllerFirmwareIdentity"),
              "ElementName = \"10:5\";\nIdentityInfoValue = {\"VRT:Unknown\", \"NIC\"};\n");
    EXPECT_EQ(second({"Caption", "Speed", "FullDuplex", "Capabilities"}, "ZMV_EthernetPort"),
              "Caption = \"Ethernet Port\";\nSpeed = 0;\nCapabilities = {0};\n");
    EXPECT_EQ(second({"Caption"}, "ZMV_EthernetLANEndpoint"), "Caption = \"LAN Endpoint(3) for: port 1\";\n");
    EXPECT_EQ(countInstances("ZMV_EthernetStatistics"), 2);
}

TEST_F(Ethernet, LeadsFromOneObjectToTheNext)
{
    auto const classesAt = [&](std::string const& object) {
        std::istringstream names(server("associatornames " + object));
        std::multiset<std::string> classes;
        for (std::string name; std::getline(names, name);)
            classes.insert(name.substr(name.find(':') + 1, name.find('.') - name.find(':') - 1));
        return classes;
    };
    using testing::ElementsAre;
    EXPECT_THAT(classesAt(getPath("ZMV_EthernetPort")),
                ElementsAre("ZMV_ComputerSystem", "ZMV_EthernetCollection", "ZMV_EthernetLANEndpoint",
                            "ZMV_EthernetPortController", "ZMV_EthernetStatistics"));
    EXPECT_THAT(classesAt(getPath("ZMV_EthernetPortController")),
                ElementsAre("ZMV_EthernetPort", "ZMV_EthernetPort", "ZMV_EthernetPortControllerFirmwareIdentity",
                            "ZMV_EthernetPortControllerPhysicalPackage", "ZMV_EthernetPortControllerSoftwareIdentity",
                            "ZMV_PCIDevice", "ZMV_PCIDevice"));
    EXPECT_THAT(classesAt(getPath("ZMV_EthernetRemoteServiceAccessPoint")),
                ElementsAre("ZMV_ComputerSystem", "ZMV_IPProtocolEndpoint", "ZMV_IPProtocolEndpoint"));
    EXPECT_THAT(server("associators " + getPath("ZMV_EthernetPort") + " ZMV_EthernetDevice"),
                StartsWith("instance of ZMV_ComputerSystem {"));
    EXPECT_EQ(selectProperties({"IsDefault", "OrderOfAccess"},
                               getFirstInstance(enumerate("ZMV_EthernetRemoteAccessAvailableToIPEndpoint"))),
              "IsDefault = true;\nOrderOfAccess = 0;\n");
}

TEST_F(Ethernet, RaisesAlertsWhenALinkChanges)
{
    struct {
        char const* fact; // that turns false; none: all is well again
        char const* events;
        int status;
    } const steps[] = {
        {"link", "2 trap 18006 flags 12 status 4", 6},    //
        {"running", "1", 3},                              // from bad to bad
        {nullptr, "3 trap 18005 flags 8 status 2", 2},    //
        {"running", "2 trap 18006 flags 12 status 4", 3}, //
        {"up", "", 2},                                    // switched off: an alert that the catalogue does not have
        {"link", "1", 6},                                 //
        {"up", "", 2},                                    //
        {nullptr, "", 2},
    };
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    for (int number = 1; auto const& [fact, events, status] : steps) {
        for (auto const* other : {"up", "link", "running"})
            set(1, other, "true");
        if (fact)
            set(1, fact, "false");
        EXPECT_EQ(runPassAndGetEvents(), events) << number;
        EXPECT_EQ(runPassAndGetEvents(), "") << number;
        auto const value = std::to_string(status);
        EXPECT_EQ(selectProperties({"OperationalStatus"}, enumerate("ZMV_ComputerSystem")),
                  "OperationalStatus = {" + value + ", " + value + "};\n")
            << number++;
    }
}

// The kernel and the driver are asked one after the other, and contradict each other then.
TEST_F(Ethernet, MayFindALinkWhileItIsAsked)
{
    server("subscribe");
    runPassAndGetEvents();
    set(1, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");
    set(1, "link", R"('"comes"')");
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 18005 flags 8 status 2");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

TEST_F(Ethernet, DescribesTheAlert)
{
    server("subscribe");
    runPassAndGetEvents();
    set(1, "link", "false");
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

    set(3, "link", "false"); // the first port of its adapter, the third of the server
    EXPECT_THAT(runPassAndGetAlerts(), testing::AllOf(HasSubstr("tlvNiccIfPhysAdapterPort = 1;\n"),
                                                      HasSubstr("\"1.3.6.1.4.1.32473.18.2.3.1.1.14.3\"")));
}

// What happened while nobody listened is not told later.
TEST_F(Ethernet, RecordsChangesWhileAlertsAreOff)
{
    runPassAndGetEvents();
    set(1, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(status(), "GroupOperationalStatus = {6};\n");
    EXPECT_THAT(selectProperties({"TimeOfLastStateChange"}, getFirstInstance(enumerate("ZMV_EthernetPort"))),
                HasSubstr("\"20"));
    server("modify " + getPath("ZMV_EthernetMemberOfCollection", 2) + " Included=boolean:false");
    server("set /host/interfaces/4 null"); // the port that the choice was made for
    runPassAndGetEvents();
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

// Until a pass has seen it, a port that is degraded now shows as failed. Its LAN endpoint keeps to that.
TEST_F(Ethernet, ShowsANewlyDegradedPortAsFailed)
{
    EXPECT_EQ(statusOf("ZMV_EthernetPort"), "OperationalStatus = {2};\n");
    EXPECT_EQ(statusOf("ZMV_EthernetLANEndpoint"), "OperationalStatus = {2};\n");
    set(1, "running", "false");
    EXPECT_EQ(statusOf("ZMV_EthernetPort"), "OperationalStatus = {6};\n");
    EXPECT_EQ(statusOf("ZMV_EthernetLANEndpoint"), "OperationalStatus = {6};\n");
    runPassAndGetEvents();
    EXPECT_EQ(statusOf("ZMV_EthernetPort"), "OperationalStatus = {3};\n");
    EXPECT_EQ(statusOf("ZMV_EthernetLANEndpoint"), "OperationalStatus = {6};\n");
    set(1, "running", "true");
    EXPECT_EQ(statusOf("ZMV_EthernetPort"), "OperationalStatus = {2};\n");
    EXPECT_EQ(statusOf("ZMV_EthernetLANEndpoint"), "OperationalStatus = {2};\n");
}

TEST_F(Ethernet, LeavesPortsOut)
{
    runPassAndGetEvents();
    EXPECT_EQ(server("modify " + getPath("ZMV_EthernetMemberOfCollection", 2) + " Included=boolean:false"), "");
    EXPECT_THAT(server("show /bmc/variables/XRHVM4"), StartsWith("\"FB FF"));
    EXPECT_EQ(runPassAndGetEvents(), "") << "alerts are off";
    server("subscribe");
    EXPECT_EQ(selectProperties({"PerceivedSeverity", "EventID", "AlertType", "ProviderName", "AlertingManagedElement",
                                "OtherEventCategory", "EventSubCategory"},
                               runPassAndGetAlerts()),
              "PerceivedSeverity = 2;\nEventID = \"1\";\nAlertType = 7;\nProviderName = \"JQ Consolidated Status\";\n"
              "AlertingManagedElement = \"//srv1/root/vrt:ZMV_EthernetCollection.InstanceID="
              "\\\"VRT:ZMV_EthernetCollection-1\\\"\";\n"
              "OtherEventCategory = \"Consolidated Status Policy Changed\";\n");
    EXPECT_EQ(runPassAndGetEvents(), "");

    set(3, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(status(), "GroupOperationalStatus = {2};\n");
    EXPECT_EQ(server("modify " + getPath("ZMV_EthernetMemberOfCollection", 2) + " Included=boolean:true"), "");
    EXPECT_EQ(status(), "GroupOperationalStatus = {6};\n"); // at once
}

TEST_F(Ethernet, LeavesNoPortsOutWhenNothingCanKeepTheChoice)
{
    auto const file = machine::Machine::current().getRootFolder() / "etc/cim/ZMVEthernetPort.txt";
    std::filesystem::create_directories(file);
    server("set /bmc/reachable false");
    EXPECT_EQ(countInstances("ZMV_EthernetPort"), 3);
    auto const choice = "modify " + getPath("ZMV_EthernetMemberOfCollection", 1) + " Included=boolean:false";
    EXPECT_THAT(server(choice), StartsWith("error 1 "));
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_EthernetMemberOfCollection")),
              "Included = true;\nIncluded = true;\nIncluded = true;\n");
    std::filesystem::remove(file);
    runPassAndGetEvents();
    EXPECT_EQ(server(choice), "");
    std::filesystem::remove(file);
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_EthernetMemberOfCollection")),
              "Included = true;\nIncluded = false;\nIncluded = true;\n");
}

// With DHCP the host gets its name after the start.
TEST_F(Ethernet, LeavesPortsOutWhateverTheHostIsCalled)
{
    std::string const choices = "enumerate ZMV_EthernetMemberOfCollection\n";
    std::string const named = "pass ZMVEthernetPort\nset /host/name '\"srv1\"'\npass ZMVEthernetPort\n";
    auto const choose = [this](std::string const& host, int port, std::string const& included) {
        auto const member = getPath("ZMV_EthernetMemberOfCollection", port - 1);
        return "modify " + std::regex_replace(member, std::regex("srv1"), host) + " Included=boolean:" + included +
               "\n";
    };
    auto const kept = [](std::string const& one, std::string const& two, std::string const& three) {
        return "Included = " + one + ";\nIncluded = " + two + ";\nIncluded = " + three + ";\n";
    };
    for (auto const& [hasBmc, nameless] : {std::pair(true, "localhost"), std::pair(false, "")}) {
        auto facts = rack;
        facts["host"]["name"] = nameless;
        facts["bmc"]["reachable"] = hasBmc;
        auto const root = machine::Machine::current().getRootFolder() / "server";
        std::filesystem::remove_all(root);
        auto const included = [&](std::string const& commands) {
            return selectProperties({"Included"}, runInNewProcess(facts, commands));
        };

        EXPECT_EQ(included(named + choose("srv1", 2, "false") + choose("srv1", 3, "false")), "");
        auto const chosen = kept("true", "false", "false");
        EXPECT_EQ(included(choices + named + choices), chosen + chosen);

        auto const obstacle = root / "etc/cim/ZMVEthernetPort.txt.new"; // where the new content would go
        std::filesystem::create_directory(obstacle);
        EXPECT_EQ(included(named + choices), chosen);
        std::filesystem::remove(obstacle);

        EXPECT_EQ(included("set /host/interfaces/4 null\n" + choose(nameless, 2, "true") + named), "");
        facts["host"]["name"] = "srv1";
        EXPECT_EQ(included(choices), kept("true", "true", "false"));
        std::ifstream store(root / "etc/cim/ZMVEthernetPort.txt");
        EXPECT_EQ(countOccurrences("\n", std::string(std::istreambuf_iterator<char>(store), {})), hasBmc ? 3 : 2);
    }
}

TEST_F(Ethernet, TellsThatItIsWatched)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can make the flag file";
    server(R"(set '/host/files/~1tmp~1ZMV.heartbeats' '""')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "100");
}

// The ports are numbered anew, and what clients have chosen stays with the number.
TEST_F(Ethernet, FollowsPortsThatComeAndGo)
{
    runPassAndGetEvents();
    getChangedInstanceCounts();
    server("modify " + getPath("ZMV_EthernetMemberOfCollection", 2) + " Included=boolean:false");
    server("subscribe");
    server(R"(set /host/interfaces/- '{"name": "vmnic3", "driver": "nx", "pci": "04:00.0", "ipv4": false}')");
    set(3, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "1, 2 trap 18006 flags 12 status 4"); // of the choice, and of the link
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
    EXPECT_EQ(status(), "GroupOperationalStatus = {6};\n");

    // The last of four ports has no link, as before, but it is another one.
    server(R"(set /host/interfaces/4 '{"name": "vmnic4", "driver": "nx", "pci": "03:00.0", "ipv4": false}')");
    set(2, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");

    server("set /host/interfaces '[]'"); // can't be read
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_EthernetPort"), 4);
    server(R"(set /host/interfaces '[{"name": "lo", "loopback": true}]')");
    EXPECT_EQ(server("pass ZMVEthernetPort"), "ZMVEthernetPort: return = 1;\n");
    EXPECT_EQ(countInstances("ZMV_EthernetPort") + countInstances("ZMV_EthernetCollection"), 0);
}

// One failure is no news. Whoever is silent for longer is unknown, unless he has told that he has failed.
TEST_F(Ethernet, KeepsAPortThatDoesNotAnswer)
{
    auto const portStatus = [&](int port) {
        return selectProperties({"OperationalStatus"}, server("get " + getPath("ZMV_EthernetPort", port)));
    };
    server("subscribe");
    runPassAndGetEvents();
    server(R"(set /failures '{"networkRequest": {"vmnic1": 19}}')");
    set(1, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");
    EXPECT_EQ(portStatus(1), "OperationalStatus = {2};\n");
    set(1, "link", "true");
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 18005 flags 8 status 2");
    EXPECT_EQ(portStatus(1), "OperationalStatus = {0};\n");
    EXPECT_EQ(status(), "GroupOperationalStatus = {0};\n");
    EXPECT_EQ(countInstances("ZMV_EthernetLANEndpoint"), 3);

    server("set /failures null");
    set(2, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");
    server(R"(set /failures '{"networkRequest": {"vmnic1": 19}}')");
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(portStatus(1), "OperationalStatus = {0};\n");
    EXPECT_EQ(status(), "GroupOperationalStatus = {6};\n");
    server("set /failures null");
    set(2, "link", "true");
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 18005 flags 8 status 2");

    server("set /host/interfaces/2 null"); // it has been pulled, and is published until the next pass
    EXPECT_EQ(
        selectProperties({"NetworkAddresses", "OperationalStatus"}, getFirstInstance(enumerate("ZMV_EthernetPort"))),
        "NetworkAddresses = {\"001A2B3C4D5E\"};\nOperationalStatus = {0};\n");
    EXPECT_EQ(status(), "GroupOperationalStatus = {2};\n") << "which only passes change";
}

// An address that has gone leaves an empty one, or the alerts of the whole server would have none.
TEST_F(Ethernet, TellsTheAddressesOfTheMoment)
{
    auto const second = getPath("ZMV_IPProtocolEndpoint", 1);
    auto const address = [&] { return selectProperties({"IPv4Address", "ElementName"}, server("get " + second)); };
    EXPECT_EQ(address(), "IPv4Address = \"192.0.2.11\";\nElementName = \"IP Protocol Endpoint(2) for: 192.0.2.11\";\n");
    server("set /cim/instances/2/properties/IPv4Address '\"192.0.2.12\"'");
    EXPECT_EQ(address(), "IPv4Address = \"192.0.2.12\";\nElementName = \"IP Protocol Endpoint(2) for: 192.0.2.12\";\n");
    server("set /cim/instances/2 null");
    EXPECT_EQ(address(), "IPv4Address = \"\";\nElementName = \"IP Protocol Endpoint(2) for: \";\n");
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Description"}, enumerate("ZMV_IPProtocolEndpoint")),
              "Description = \"192.0.2.10\";\nDescription = \"2001:db8::10\";\n");
}

// A server gets its addresses after it has started, and loses them together with a link: both must reach the alerts.
TEST_F(Ethernet, FollowsAddressesThatComeAndGo)
{
    auto const addresses = server("show /cim/instances");
    server("set /cim/instances '[]'");
    server("subscribe");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_IPProtocolEndpoint") + countInstances("ZMV_EthernetRemoteServiceAccessPoint"), 0);
    server("set /cim/instances '" + addresses + "'");
    server(R"(set /failures '{"networkRequest": {"vmnic0": 19}}')"); // the port is busy
    runPassAndGetEvents();
    server("set /failures null");
    EXPECT_EQ(countInstances("ZMV_EthernetRemoteAccessAvailableToIPEndpoint"), 2);
    set(2, "link", "false");
    EXPECT_THAT(runPassAndGetAlerts(), HasSubstr("NetworkAddresses = {\"192.0.2.10\", "));

    server("set /cim/instances '[]'");
    set(1, "link", "false");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 18006 flags 12 status 4");
    EXPECT_EQ(
        countInstances("ZMV_IPProtocolEndpoint") + countInstances("ZMV_EthernetRemoteAccessAvailableToIPEndpoint"), 0);
}

// A team has lost its ports, and then the host fails to answer: the alerts still tell where the server is.
TEST_F(Ethernet, KeepsTheAddressesForTheAlerts)
{
    server("subscribe");
    runPassAndGetEvents();
    set(0, "mac", R"('"00:1A:2B:3C:4D:77"')");
    set(0, "lower", R"('["vmnic0"]')");
    server("set /host/interfaces/2 null");
    runPassAndGetEvents();
    server(R"(set /failures '{"enumerateInstances": {"VMware_KernelIPProtocolEndpoint": 1}}')");
    set(1, "link", "false");
    EXPECT_EQ(selectProperties({"NetworkAddresses"}, runPassAndGetAlerts()),
              "NetworkAddresses = {\"192.0.2.10\", \"192.0.2.11\", \"2001:db8::10\"};\n");
}

// What can't be read at the start is there once it can, and what else has happened meanwhile is told.
TEST(EthernetHosts, MayBeSilentAtTheStart)
{
    auto const model = [](Server& server) {
        std::string all;
        for (auto const* name :
             {"Port", "PortController", "ControllerLocation", "PortControllerSoftwareIdentity", "LANEndpoint",
              "MemberOfCollection", "Collection", "PortControllerPCIDevice", "RemoteAccessAvailableToIPEndpoint"})
            all += server(std::string("enumerate ZMV_Ethernet") + name);
        return std::regex_replace(all + server("enumerate ZMV_IPProtocolEndpoint"),
                                  std::regex("TimeOfLastStateChange = .*\n"), "");
    };
    std::string healthy;
    {
        Server server(rack);
        healthy = model(server);
    }
    struct {
        char const* operation;
        char const* what;
    } const cases[] = {{"interfaces", "*"},
                       {"networkRequest", "vmnic0"},
                       {"networkRequest", "vmk0"},
                       {"enumerateInstances", "CIM_EthernetPort"},
                       {"enumerateInstances", "VMware_KernelIPProtocolEndpoint"}};
    for (auto const& [operation, what] : cases) {
        auto facts = rack;
        facts["failures"][operation][what] = 19;
        Server server(facts);
        server("subscribe");
        server("pass ZMVEthernetPort");
        EXPECT_EQ(countOccurrences("instance of", server("enumerate ZMV_EthernetPort")), 3) << operation << what;
        server("set /failures null");
        server("set /host/interfaces/3/link false");
        server("pass ZMVEthernetPort");
        EXPECT_EQ(summarizeEvents(server("alerts")), "2 trap 18006 flags 12 status 4") << operation << what;
        server("set /host/interfaces/3/link true");
        server("pass ZMVEthernetPort");
        EXPECT_EQ(model(server), healthy) << operation << what;
    }
}

// A plain Linux host has no model of its own, so its kernel is asked.
TEST(EthernetHosts, NeedNoModelOfTheirOwn)
{
    auto facts = rack;
    facts.erase("cim");
    facts["host"]["interfaces"][3]["addresses"] = {"192.0.2.44/24"};
    Server server(facts);
    EXPECT_EQ(selectProperties({"IPv4Address", "SubnetMask"}, server("enumerate JQ_IPProtocolEndpoint")),
              "IPv4Address = \"192.0.2.44\";\nSubnetMask = \"255.255.255.0\";\n");
    EXPECT_EQ(
        selectProperties({"ActiveMaximumTransmissionUnit"}, getFirstInstance(server("enumerate ZMV_EthernetPort"))),
        "ActiveMaximumTransmissionUnit = 1500;\n");
}

// Every alert of the server asks here for its addresses, those of this provider too. Nobody waits for ever, no request
// finds a server without ports, and no alert lacks the addresses.
TEST_F(Ethernet, AnswersWhileItWorks)
{
    server("subscribe");
    runPassAndGetEvents();
    auto const member = getPath("ZMV_EthernetMemberOfCollection");
    auto const address = getPath("ZMV_IPProtocolEndpoint");
    auto const card = server("show /host/interfaces/4");
    std::atomic<int> unexpected = 0;
    auto const repeat = [&](std::vector<std::string> const& commands) {
        return std::jthread([&, commands] {
            for (int i = 0; i < 30; ++i)
                for (auto const& command : commands)
                    unexpected += server(command).starts_with("error");
        });
    };
    {
        std::jthread const threads[] = {
            repeat({"pass ZMVEthernetPort"}),
            repeat({"set /host/interfaces/2/link false", "pass ZMVEthernetPort", "set /host/interfaces/2/link true"}),
            repeat({"set /host/interfaces/4 null", "pass ZMVEthernetPort", "set /host/interfaces/- '" + card + "'"}),
            repeat({"set '/bmc/sensors/Fan 1/states' 16", "pass ZMVFan", "set '/bmc/sensors/Fan 1/states' 1"}),
            repeat({"modify " + member + " Included=boolean:false", "modify " + member + " Included=boolean:true"}),
            repeat({"get " + address, "associators " + address, "enumerate ZMV_EthernetStatistics"}),
            std::jthread([&] {
                for (int i = 0; i < 100; ++i)
                    unexpected += countInstances("ZMV_EthernetPort") < 2;
            }),
        };
    }
    EXPECT_EQ(unexpected, 0);
    auto const alerts = server("alerts");
    EXPECT_GT(countOccurrences("instance of ZMV_FanIndication", alerts), 0);
    EXPECT_GT(countOccurrences("instance of ZMV_EthernetIndication", alerts), 0);
    EXPECT_EQ(countOccurrences("NetworkAddresses = {\"192.0.2.10\", \"192.0.2.11\", \"2001:db8::10\"}", alerts),
              countOccurrences("instance of ", alerts));
}

// Neither does one whose object manager refuses to answer.
TEST(EthernetHosts, MayRefuseToTellOfThemselves)
{
    auto facts = rack;
    facts["host"]["interfaces"][1]["addresses"] = {"192.0.2.55/24"};
    facts["failures"]["enumerateInstances"] = {{"VMware_KernelIPProtocolEndpoint", 5}, {"CIM_EthernetPort", 5}};
    Server server(facts);
    EXPECT_EQ(selectProperties({"IPv4Address"}, server("enumerate JQ_IPProtocolEndpoint")),
              "IPv4Address = \"192.0.2.55\";\n");
    EXPECT_EQ(server("pass ZMVEthernetPort"), "ZMVEthernetPort: return = 0;\n");
}

// What a port does while the alerts for others are under way belongs to the next pass.
TEST(EthernetHosts, MayLoseALinkForAMoment)
{
    auto facts = rack;
    auto& interfaces = facts["host"]["interfaces"];
    interfaces = Json::array();
    for (int i = 0; i < 50; ++i)
        interfaces.push_back({{"name", "vmnic" + std::to_string(i)}, {"driver", "nx"}, {"link", i == 49}});
    Server server(facts);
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

// Processor time for everything that a server with so many ports is asked.
double costOf(int ports)
{
    auto facts = rack;
    auto& interfaces = facts["host"]["interfaces"];
    interfaces = {{{"name", "lo"}, {"loopback", true}}};
    for (int i = 0; i < ports; ++i) {
        auto const name = "vmnic" + std::to_string(i);
        auto const mac = "020000" + std::to_string(100000 + i);
        interfaces.push_back({{"name", name}, {"mac", mac}, {"driver", "nx"}, {"addresses", {"192.0.2.1/24"}}});
    }
    auto const begin = std::clock();
    facts.erase("cim");
    Server server(facts);
    EXPECT_EQ(countOccurrences("\n", server("names ZMV_IPProtocolEndpoint")), ports);
    for (auto const* command : {"enumerate ZMV_EthernetPort", "enumerate ZMV_IPProtocolEndpoint",
                                "enumerate ZMV_EthernetMemberOfCollection", "pass ZMVEthernetPort"})
        server(command);
    return static_cast<double>(std::clock() - begin);
}

TEST(EthernetHosts, PayForEachPortOnce)
{
    costOf(1); // the first server of a process loads the plug-ins
    auto const one = costOf(1);
    EXPECT_LT(costOf(256), 256 * one);
}
