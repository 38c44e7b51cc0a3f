// Tests of the Fibre Channel provider. The plug-in of the base server provider is loaded, too, because it publishes the
// status of the server, which includes the status of the ports.
//
// The values of OperationalStatus are 0 (unknown), 2 (OK), 3 (degraded), 6 (failed) and 10 (stopped).
#include "ProviderTest.h"

using machine::Json;
using testing::StartsWith;

namespace {

// A server with one adapter. The first port of the adapter is online, and the second one has no link.
Json const serverWithOneAdapter = Json::parse(R"json({
    "host": {"name": "srv1"},
    "bmc": {},
    "smbios": {"system": {"uuid": "5A4D5652-0024-4B32-8001-02005E100001"}},
    "fibreChannel": {
        "0b:00.0": {"serialNumber": "S1", "nodeWWN": "N1", "manufacturer": "Acme", "model": "FX82",
                    "modelDescription": "FX82 Adapter", "name": "vmhba2", "hardwareVersion": "2",
                    "firmwareVersion": "5.03", "driverVersion": "8.2.1", "optionROMVersion": "v.3.4",
                    "location": "85-FF-04",
                    "ports": [{"wwn": "P1", "number": 0, "state": 2, "type": 5, "speed": "0x08",
                               "supportedSpeed": "0x1A", "maxFrameSize": 2112, "txWords": 1000, "rxFrames": 7},
                              {"wwn": "P2", "number": 1, "state": 6}]}
    }
})json");

// The fixture starts each test with a fresh server description in which the first port of adapter
// 0b:00.0 is online and the second has no link. Tests change this description through commands to
// the server and then either enumerate instances or run a pass of the provider. The two ways
// differ: an enumeration of the ports rereads their state at once, whereas a failed search for
// adapters is repeated in the next pass and not by an enumeration. The order of set, enumerate and
// pass is therefore part of what a test expresses and can't be changed freely.
class FibreChannelTest : public ProviderTest {
protected:
    // The name of the plug-in given here must match the one in the pass commands of the tests.
    FibreChannelTest() : ProviderTest("ZMVFCHBA", serverWithOneAdapter) {}

    // The value is JSON text and not a plain string. A number or null can be passed as it is, but
    // a string needs its own double quotes inside the single quotes of the command, such as
    // '"P2"'.
    void setPortField(int portIndex, std::string const& field, std::string const& value)
    {
        // The path is a JSON pointer, so the port is chosen by its position in the array and not
        // by its "number" field. Index 1 and field "state" give
        // /fibreChannel/0b:00.0/ports/1/state.
        auto const pointer = "/fibreChannel/0b:00.0/ports/" + std::to_string(portIndex) + "/" + field;
        // Comparing the output reports a set command with unexpected output here, before it shows
        // up as a confusing status later in the test.
        EXPECT_EQ(server("set '" + pointer + "' " + value), "");
    }

    // The pass belongs to the Fibre Channel provider, but the instance read afterwards belongs to
    // the base provider. The result thus shows whether the status of the ports has reached the
    // other plug-in by the end of the pass.
    std::string runPassAndGetServerStatus()
    {
        EXPECT_EQ(server("pass ZMVFCHBA"), "ZMVFCHBA: return = 0;\n");
        return selectProperties({"OperationalStatus"}, enumerate("ZMV_ComputerSystem"));
    }
};

} // namespace

// The expected texts cover whole instances, so a new, removed or reordered property of these
// classes makes this test fail. Where a class has an instance for each port, the text describes
// the online port P1.
TEST_F(FibreChannelTest, PublishesAdapterAndPortsWithAllProperties)
{
    // The status is 10 although P1 is online, because P2 has no link: the statuses 2 and 10
    // combine to 10. The name is the UUID from the SMBIOS data, whereas other instances of the
    // adapter refer to the server by its host name, srv1.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBAComputerSystem")), R"(instance of ZMV_FCHBAComputerSystem {
    CreationClassName = "ZMV_FCHBAComputerSystem";
    Name = "5A4D5652-0024-4B32-8001-02005E100001";
    Caption = "Fibre Channel System";
    ElementName = "Fibre Channel System";
    NameFormat = "Other";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    Dedicated = {0};
    OtherIdentifyingInfo = {"5A4D5652-0024-4B32-8001-02005E100001"};
    IdentifyingDescriptions = {"VRT:GUID"};
    OperationalStatus = {10};
    StatusDescriptions = {"Stopped"};
};
)");
    // The group combines the statuses of the ports in the same way as the system above, so both
    // must show 10 here.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBAGroupSystemSpecificCollection")),
              R"(instance of ZMV_FCHBAGroupSystemSpecificCollection {
    InstanceID = "VRT:ZMV_FCHBAGroupSystemSpecificCollection";
    Caption = "FC HBA Consolidated Status";
    ElementName = "FC HBA Consolidated Status";
    Description = "Consolidated status for JQ FC HBAs";
    GroupOperationalStatus = {10};
    GroupStatusDescriptions = {"Stopped"};
};
)");
    // The group is identified by the node name alone, without the serial number or the number of
    // the adapter. This is what lets several adapters share a group.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBALogicalPortGroup")), R"(instance of ZMV_FCHBALogicalPortGroup {
    InstanceID = "VRT:N1";
    Description = "Grouping of all FC Ports for this HBA";
    Caption = "Logical Port Group";
    ElementName = "Logical Port Group";
    Name = "N1";
    NameFormat = "WWN";
};
)");
    // The ID joins the node name, the serial number and the number of the adapter on its card: N1,
    // S1 and 1 give N1:S1:1.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBAPortController")), R"(instance of ZMV_FCHBAPortController {
    CreationClassName = "ZMV_FCHBAPortController";
    SystemCreationClassName = "ZMV_FCHBAComputerSystem";
    SystemName = "srv1";
    DeviceID = "N1:S1:1";
    Caption = "Fibre Channel Port Controller";
    Description = "Fibre Channel Port Controller";
    ElementName = "FX82 Adapter";
    Name = "N1";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    ControllerType = 4;
};
)");
    // The package keeps its own status, 2, even though the group and the system show 10 because of
    // the port without a link. Its version is that of the hardware, and the slot number 4 comes
    // from the third byte of the location 85-FF-04.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBAPhysicalPackage")), R"(instance of ZMV_FCHBAPhysicalPackage {
    CreationClassName = "ZMV_FCHBAPhysicalPackage";
    Tag = "N1:1";
    ElementName = "FX82 Adapter";
    Name = "N1";
    OperationalStatus = {2};
    Manufacturer = "Acme";
    Model = "FX82";
    Caption = "vmhba2";
    OtherIdentifyingInfo = "PCI Slot=4";
    SerialNumber = "S1";
    Version = "2";
    RemovalConditions = 2;
};
)");
    // Here the version is that of the firmware, 5.03, in contrast to the hardware version in the
    // physical package.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBAProduct")), R"(instance of ZMV_FCHBAProduct {
    Name = "N1:1";
    IdentifyingNumber = "S1";
    Vendor = "Acme";
    Version = "5.03";
    ElementName = "FX82 Adapter";
};
)");
    // The location has the same name as the port controller's ID, so it stays unique for adapters
    // with the same slot. It has no blade number, because the location 85-FF-04 ends after the
    // third byte.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBALocation")), R"(instance of ZMV_FCHBALocation {
    Name = "N1:S1:1";
    PhysicalPosition = "PCI Slot=4";
    ElementLocationTag = "PCI Slot=4";
    ElementLocationTagDesc = 1;
    LocationInformation = {"4"};
    LocationInfoDesc = {3};
};
)");
    // The identities of the driver, the firmware and the option ROM share the InstanceID VRT:N1:1.
    // They differ by their classes, and each takes its version from another field of the adapter,
    // here driverVersion.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBASoftwareIdentityDrv")), R"(instance of ZMV_FCHBASoftwareIdentityDrv {
    InstanceID = "VRT:N1:1";
    Caption = "FC HBA Driver";
    ElementName = "FC HBA Driver";
    Name = "N1";
    Classifications = {2};
    ClassificationDescriptions = {"FC HBA Driver"};
    Manufacturer = "Acme";
    IdentityInfoValue = {"VRT:FX82 Adapter", "Storage Fiber Channel"};
    IdentityInfoType = {"CIM:SoftwareFamily", "VRT:SoftwareCategory"};
    Description = "FX82 Adapter Device Driver";
    VersionString = "8.2.1";
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBAFirmwareIdentityFW")), R"(instance of ZMV_FCHBAFirmwareIdentityFW {
    InstanceID = "VRT:N1:1";
    Caption = "FC HBA Firmware";
    ElementName = "FC HBA Firmware";
    Name = "N1";
    Classifications = {10};
    ClassificationDescriptions = {"FC HBA Firmware"};
    Manufacturer = "Acme";
    IdentityInfoValue = {"VRT:FX82 Adapter", "Storage Device"};
    IdentityInfoType = {"CIM:SoftwareFamily", "VRT:SoftwareCategory"};
    Description = "FC HBA Firmware details for FX82";
    SerialNumber = "S1";
    VersionString = "5.03";
};
)");
    // The version is also split into numbers: the prefix "v." of v.3.4 is skipped, which gives 3
    // and 4, and the absent third part becomes revision 0.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBAFirmwareIdentityBIOS")),
              R"(instance of ZMV_FCHBAFirmwareIdentityBIOS {
    InstanceID = "VRT:N1:1";
    Caption = "FC HBA Option ROM";
    ElementName = "FC HBA Option ROM";
    Name = "N1";
    Classifications = {11};
    ClassificationDescriptions = {"FC HBA Option ROM"};
    Manufacturer = "Acme";
    IdentityInfoValue = {"VRT:FX82 Adapter", "System ROM"};
    IdentityInfoType = {"CIM:SoftwareFamily", "VRT:SoftwareCategory"};
    Description = "FC HBA Option ROM detail for FX82 Adapter";
    SerialNumber = "S1";
    VersionString = "v.3.4";
    MajorVersion = 3;
    MinorVersion = 4;
    TargetTypes = {"HBA BIOS UNKNOWN"};
    RevisionNumber = 0;
};
)");
    // The supported speeds 0x1A are 16 + 8 + 2, and the highest of them is 8 Gbit/s. The current
    // speed 0x08 stands for 4 Gbit/s. Both are published in bit/s. The element name combines the
    // number of the adapter, 1, with the number of the port, 0.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBAFCPort")), R"(instance of ZMV_FCHBAFCPort {
    CreationClassName = "ZMV_FCHBAFCPort";
    SystemCreationClassName = "ZMV_FCHBAComputerSystem";
    SystemName = "N1";
    DeviceID = "VRT:N1-P1";
    PortNumber = 0;
    ElementName = "Fibre Channel Port 1-0";
    OperationalStatus = {2};
    StatusDescriptions = {"OK Online"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    MaxSpeed = 8000000000;
    PortType = 1;
    OtherPortType = "Fabric";
    Speed = 4000000000;
    UsageRestriction = 4;
    LinkTechnology = 4;
    PermanentAddress = "P1";
    SupportedMaximumTransmissionUnit = 2112;
};
)");
    // Words are converted to bytes with four bytes per word, so 1000 transmitted words become 4000
    // bytes. Frames are taken over as packets without conversion. Counters that the description
    // omits, such as the received words, are expected as 0.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBAFCPortStatistics")), R"(instance of ZMV_FCHBAFCPortStatistics {
    InstanceID = "VRT:N1-P1";
    ElementName = "FX82 Adapter";
    SampleInterval = "00000000000000.000000:000";
    BytesTransmitted = 4000;
    BytesReceived = 0;
    PacketsTransmitted = 0;
    PacketsReceived = 7;
    CRCErrors = 0;
    DumpedFrames = 0;
    ErrorFrames = 0;
    InvalidTransmissionWords = 0;
    LinkFailures = 0;
    LIPCount = 0;
    LossOfSignalCounter = 0;
    LossOfSyncCounter = 0;
    NOSCount = 0;
    PrimitiveSeqProtocolErrCount = 0;
};
)");
    // The controller has the status of its own port, 2, and is not affected by the second port.
    // Other tests use this class to compare the statuses of both ports.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBASCSIProtocolController")),
              R"(instance of ZMV_FCHBASCSIProtocolController {
    CreationClassName = "ZMV_FCHBASCSIProtocolController";
    SystemCreationClassName = "ZMV_FCHBAComputerSystem";
    SystemName = "srv1";
    DeviceID = "P1";
    ElementName = "FX82 Adapter";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    MaxUnitsControlled = 255;
    OperationalStatus = {2};
};
)");
    // The endpoint refers to its port through SystemName, which holds the same ID, VRT:N1-P1, as
    // the DeviceID of the port.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FCHBASCSIProtocolEndpoint")),
              R"(instance of ZMV_FCHBASCSIProtocolEndpoint {
    CreationClassName = "ZMV_FCHBASCSIProtocolEndpoint";
    SystemCreationClassName = "ZMV_FCHBAComputerSystem";
    SystemName = "VRT:N1-P1";
    Name = "P1";
    ElementName = "SCSI Protocol Endpoint";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    ProtocolIFType = 57;
    ConnectionType = 2;
    Role = 2;
};
)");
}

// No pass is needed between the changes, because enumerating the ports reads their state again.
// Only the first port is changed, and getFirstInstance picks this port.
TEST_F(FibreChannelTest, PublishesStatusOfPort)
{
    // The status texts continue the line that starts with "OperationalStatus = " and include the
    // description on the next line. State 9 stands for a value that the provider doesn't know,
    // which must give an unknown status and not an error. State 6 is missing here because the
    // second port has it in the other tests.
    struct {
        int state;
        char const* status;
    } const cases[] = {
        {1, "{0};\nStatusDescriptions = {\"Unknown\"};\n"},
        {2, "{2};\nStatusDescriptions = {\"OK Online\"};\n"},
        {3, "{10};\nStatusDescriptions = {\"Stopped Offline\"};\n"},
        {4, "{10};\nStatusDescriptions = {\"Stopped Bypassed\"};\n"},
        {5, "{10};\nStatusDescriptions = {\"Stopped Diagnostics\"};\n"},
        {7, "{6};\nStatusDescriptions = {\"Error\"};\n"},
        {8, "{10};\nStatusDescriptions = {\"Stopped Diagnostics\"};\n"},
        {9, "{0};\nStatusDescriptions = {\"Unknown\"};\n"},
    };
    for (auto const& [state, status] : cases) {
        setPortField(0, "state", std::to_string(state));
        EXPECT_EQ(selectProperties({"OperationalStatus", "StatusDescriptions"},
                                   getFirstInstance(enumerate("ZMV_FCHBAFCPort"))),
                  std::string("OperationalStatus = ") + status)
            << state;
    }
}

TEST_F(FibreChannelTest, PublishesHighestSupportedSpeedOfPort)
{
    // The numbers of the speeds don't rise with the speeds: 4 stands for 10 Gbit/s but 8 for 4
    // Gbit/s. So 13 = 8 + 4 + 1 must give 10, and 20 = 16 + 4 must give 10 although 16 stands for
    // 8 Gbit/s. Taking the highest bit would fail in both cases.
    struct {
        char const* supportedSpeeds; // a sum with a number for each speed, such as 2 for 2 Gbit/s and 8 for 4 Gbit/s
        char const* gigabits;
    } const cases[] = {{"3", "2"}, {"13", "10"}, {"11", "4"}, {"20", "10"}, {"48", "16"}, {"64", ""}, {"32776", ""}};
    for (auto const& [supportedSpeeds, gigabits] : cases) {
        setPortField(0, "supportedSpeed", supportedSpeeds);
        // Nine zeros convert Gbit/s to bit/s as text, so "16" becomes 16000000000. This value
        // exceeds 32 bits, and the text form avoids any integer type in the test.
        auto const speed = *gigabits ? std::string(gigabits) + "000000000" : "0";
        EXPECT_EQ(selectProperties({"MaxSpeed"}, getFirstInstance(enumerate("ZMV_FCHBAFCPort"))),
                  "MaxSpeed = " + speed + ";\n")
            << supportedSpeeds;
    }
}

// The first value is the status of the server itself, and the second one is the status that the
// Fibre Channel provider contributes. Each step builds on the state left by the step before, so
// the steps can't be reordered.
TEST_F(FibreChannelTest, IncludesPortsInStatusOfServer)
{
    // The port without a link makes its group stopped, 10, but the server only degraded, 3.
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {3, 10};\n");
    // An undefined state counts as unknown, and an unknown port doesn't spoil the status as long
    // as the other port is OK. The loop ends with state 2, so both ports are online for the steps
    // below.
    for (auto const* state : {"9", "2"}) { // 9: undefined, 2: online
        setPortField(1, "state", state);
        EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {2, 2};\n") << state;
    }
    // In contrast to a stopped port, a faulty port makes the server itself failed: the first value
    // becomes 6 and not 3.
    setPortField(0, "state", "7");
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {6, 6};\n");
    // The fault stays with the port that has it. The other port must keep its status 2 although
    // the group has failed.
    EXPECT_EQ(selectProperties({"OperationalStatus"}, enumerate("ZMV_FCHBASCSIProtocolController")),
              "OperationalStatus = {6};\nOperationalStatus = {2};\n");
    // The port is repaired before the adapter is removed, so that the {2, 2} expected after the
    // first failed pass is the last good status and the later 0 can only come from the missing
    // adapter.
    setPortField(0, "state", "2");
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {2, 2};\n");
    server("set /fibreChannel/0b:00.0 null");
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {2, 2};\n") << "a single failure must be ignored";
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {0, 0};\n") << "the adapter is missing";
}

// An error in the search must be told apart from a server without adapters: the first gives an
// unknown status, the second an OK one.
TEST_F(FibreChannelTest, PublishesUnknownStatusUntilSearchForAdaptersSucceeds)
{
    // The failure is set before the first pass, so the provider has no earlier result to fall back
    // on and reports unknown at once, without the tolerance for a single failure.
    server(R"(set /failures '{"FcHbaMRA": {"*": 5}}')");
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {0, 0};\n");
    server("set /fibreChannel null");
    server("set /failures null");
    // The second value turns from 0 to 2 instead of disappearing, because a status was already
    // contributed. A server on which the search finds no adapters from the start has a single
    // value, as the next test shows.
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {2, 2};\n") << "the server has no adapters";
    EXPECT_EQ(enumerate("ZMV_FCHBAGroupSystemSpecificCollection"), "");
}

// The result 2 of FcHbaMRA ends the list normally, whereas the result 5 in the test above counts
// as a failure. If both were treated alike, a server without adapters would have an unknown
// status.
TEST_F(FibreChannelTest, AcceptsNoMoreDataAsStatusAtEndOfList)
{
    server("set /fibreChannel null");
    server(R"(set /failures '{"FcHbaMRA": {"*": 2}}')");
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {2};\n");
}

// An empty list of ports is a valid reading and not a failure. The adapter is therefore OK, and
// its group is published although there is no port whose status it could combine.
TEST_F(FibreChannelTest, PublishesStatusOfAdapterWithoutPorts)
{
    server("set /fibreChannel/0b:00.0/ports '[]'");
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {2, 2};\n");
    EXPECT_EQ(countInstances("ZMV_FCHBAGroupSystemSpecificCollection"), 1);
}

TEST_F(FibreChannelTest, AssociatesInstancesOfAdapter)
{
    // Reduces each returned path to its class name, the part between the first colon and the first
    // dot: ns:ZMV_PCIDevice.X=1 has them at positions 2 and 16, so the 13 characters from position
    // 3 are taken.
    auto const getAssociatedClasses = [&](std::string const& path) {
        std::istringstream names(server("associatornames " + path));
        // The set sorts the names and drops duplicates. The expected lists must thus be in
        // alphabetical order with capitals before small letters, such as FCPort before
        // FirmwareIdentity, and they don't tell how many instances of a class are associated.
        std::set<std::string> classes;
        for (std::string name; std::getline(names, name);)
            classes.insert(name.substr(name.find(':') + 1, name.find('.') - name.find(':') - 1));
        return classes;
    };
    using testing::ElementsAre;
    EXPECT_THAT(getAssociatedClasses(getPath("ZMV_FCHBAFCPort")),
                ElementsAre("ZMV_FCHBAComputerSystem", "ZMV_FCHBAFCPortStatistics",
                            "ZMV_FCHBAGroupSystemSpecificCollection", "ZMV_FCHBALogicalPortGroup",
                            "ZMV_FCHBAPortController", "ZMV_FCHBASCSIProtocolController",
                            "ZMV_FCHBASCSIProtocolEndpoint"));
    // ZMV_PCIDevice isn't a class of the adapter itself. Its link depends on the PCI data of the
    // adapter, which can fail to be read separately, as PublishesAdapterOnceItCanBeRead shows.
    EXPECT_THAT(getAssociatedClasses(getPath("ZMV_FCHBAPortController")),
                ElementsAre("ZMV_FCHBAComputerSystem", "ZMV_FCHBAFCPort", "ZMV_FCHBAFirmwareIdentityBIOS",
                            "ZMV_FCHBAFirmwareIdentityFW", "ZMV_FCHBAPhysicalPackage", "ZMV_FCHBASoftwareIdentityDrv",
                            "ZMV_PCIDevice"));
    EXPECT_THAT(
        getAssociatedClasses(getPath("ZMV_FCHBAPhysicalPackage")),
        ElementsAre("ZMV_FCHBAComputerSystem", "ZMV_FCHBALocation", "ZMV_FCHBAPortController", "ZMV_FCHBAProduct"));
    // The second argument limits the result to one association class, which links the adapter's
    // system to the server of the base provider. The properties of that server don't matter here,
    // so only the start of the text is compared.
    EXPECT_THAT(server("associators " + getPath("ZMV_FCHBAComputerSystem") + " ZMV_FCHBAConcreteIdentity"),
                StartsWith("instance of ZMV_ComputerSystem {"));
}

// The fifth byte of a location is the number of a cell if the server consists of cells, and the number of a blade
// server otherwise. Only the BMC reports whether the server consists of cells.
TEST_F(FibreChannelTest, PublishesLocationOnceBmcResponds)
{
    server(R"(set /fibreChannel/0b:00.0/location '"85-FF-04-FF-03"')");
    server("set /bmc/reachable false");
    // The names are requested while the BMC is unreachable, so the provider has to create the
    // location without knowing what the fifth byte means.
    auto const pathWithoutBmc = server("names ZMV_FCHBALocation");
    server("set /bmc/reachable true");
    // The fifth byte, 03, is added as a blade number once the BMC responds, since it reports no
    // cells. No pass is needed for this.
    EXPECT_EQ(selectProperties({"ElementLocationTag"}, enumerate("ZMV_FCHBALocation")),
              "ElementLocationTag = \"PCI Slot=4 in Blade=3\";\n");
    // The blade number may change properties but not keys. Otherwise, a path that a client
    // obtained before the BMC responded would no longer lead to the instance.
    EXPECT_EQ(server("names ZMV_FCHBALocation"), pathWithoutBmc);
}

// All adapters on a card have the same serial number. To make their IDs unique, the provider numbers the adapters.
// Successive adapters with the same node name belong to the same port group.
TEST(FibreChannelKeysTest, NumbersAdaptersOnSameCard)
{
    auto description = serverWithOneAdapter;
    description["fibreChannel"] = Json::parse(R"({
        "04:00.0": {"serialNumber": "A", "nodeWWN": "N1", "ports": [{"wwn": "P1"}]},
        "04:00.1": {"serialNumber": "A", "nodeWWN": "N1", "ports": [{"wwn": "P2"}]},
        "05:00.0": {"serialNumber": "B", "nodeWWN": "N2"},
        "06:00.0": {"nodeWWN": "N1"}})");
    Server server(description);
    // The numbers count adapters with the same serial number, so the two with A get 1 and 2, and B
    // starts again at 1. A missing serial number leaves its part of the ID blank, as in N1::1, and
    // doesn't prevent publication.
    EXPECT_EQ(selectProperties({"DeviceID"}, server("enumerate ZMV_FCHBAPortController")),
              "DeviceID = \"N1:A:1\";\nDeviceID = \"N1:A:2\";\nDeviceID = \"N2:B:1\";\nDeviceID = \"N1::1\";\n");
    // The first two adapters share a group. The last one also has the node name N1, but N2 lies
    // between them, so it starts a group of its own and N1 is listed twice.
    EXPECT_EQ(selectProperties({"InstanceID"}, server("enumerate ZMV_FCHBALogicalPortGroup")),
              "InstanceID = \"VRT:N1\";\nInstanceID = \"VRT:N2\";\nInstanceID = \"VRT:N1\";\n");
    // Without a port number, the name ends with the number of the adapter: 1 for P1 and 2 for P2,
    // which are on different adapters.
    EXPECT_EQ(selectProperties({"ElementName"}, server("enumerate ZMV_FCHBAFCPort")),
              "ElementName = \"Fibre Channel Port 1\";\nElementName = \"Fibre Channel Port 2\";\n");
}

TEST_F(FibreChannelTest, PublishesAdapterOnceItCanBeRead)
{
    // Two failures are set so that they can be removed one after the other: the first hides the
    // adapter completely, and the second only its link to the PCI device.
    server(R"(set /failures '{"FcHbaMRA": {"*": 5}, "getPCIInfo": {"*": 1}}')");
    EXPECT_EQ(countInstances("ZMV_FCHBAPortController"), 0);
    EXPECT_EQ(selectProperties({"OperationalStatus", "StatusDescriptions"}, enumerate("ZMV_FCHBAComputerSystem")),
              "OperationalStatus = {0};\nStatusDescriptions = {\"Unknown\"};\n");
    server("pass ZMVFCHBA");
    server("set /failures/FcHbaMRA null");
    // Removing the failure isn't enough, since an enumeration doesn't repeat the search. The
    // adapter appears after the next pass.
    EXPECT_EQ(countInstances("ZMV_FCHBAPortController"), 0);
    server("pass ZMVFCHBA");
    EXPECT_EQ(countInstances("ZMV_FCHBAComputerSystem"), 1);
    EXPECT_EQ(countInstances("ZMV_FCHBAFCPort"), 2);
    EXPECT_EQ(countInstances("ZMV_FCHBAPortControllerPCIDevice"), 0);
    // The name of a published port is overwritten before the PCI data becomes readable, so the
    // pass that completes the adapter meets a port whose name is no longer usable.
    setPortField(0, "wwn", "'\"\"'");
    server("pass ZMVFCHBA");
    server("set /failures null");
    server("pass ZMVFCHBA");
    EXPECT_EQ(countInstances("ZMV_FCHBAPortControllerPCIDevice"), 1);
    EXPECT_EQ(countInstances("ZMV_FCHBAFCPort"), 2) << "ports must stay published if their names can't be read again";
}

// The ID of a port contains its world wide name. So a port can't be published before this name can be read.
TEST_F(FibreChannelTest, PublishesPortsOnceTheyCanBeRead)
{
    // updateAll supplies the data of the ports, so its failure leaves the adapter published
    // without ports.
    server(R"(set /failures '{"updateAll": {"*": 1}}')");
    EXPECT_EQ(countInstances("ZMV_FCHBAPortController"), 1);
    EXPECT_EQ(countInstances("ZMV_FCHBAFCPort"), 0);
    // This replaces the whole failures object, so updateAll works again while the search fails.
    // The adapter must survive a failed search although its ports are still outstanding.
    server(R"(set /failures '{"FcHbaMRA": {"*": 5}}')");
    server("pass ZMVFCHBA");
    EXPECT_EQ(countInstances("ZMV_FCHBAPortController"), 1);
    server("set /failures null");
    server("pass ZMVFCHBA");
    EXPECT_THAT(getPath("ZMV_FCHBAFCPort"), testing::EndsWith("-P1\""));
    EXPECT_EQ(countInstances("ZMV_FCHBAFCPort"), 2);
    // Ports published late must count in the status like others: with the second port online, the
    // status becomes OK.
    setPortField(1, "state", "2");
    EXPECT_EQ(runPassAndGetServerStatus(), "OperationalStatus = {2, 2};\n");
}

TEST_F(FibreChannelTest, PublishesPortIfOtherPortIsNotReady)
{
    // Both names are removed before the first request, so neither port has been published yet.
    // Restoring only the second one shows that a port doesn't wait for those before it in the
    // list.
    setPortField(0, "wwn", "null");
    setPortField(1, "wwn", "null");
    EXPECT_EQ(countInstances("ZMV_FCHBAFCPort"), 0);
    setPortField(1, "wwn", "'\"P2\"'");
    server("pass ZMVFCHBA");
    EXPECT_THAT(getPath("ZMV_FCHBAFCPort"), testing::EndsWith("-P2\""));
}

// The status of a port becomes unknown after two failed readings in a row. If the port was faulty before, the status of
// the group still includes this fault.
TEST_F(FibreChannelTest, PublishesUnknownStatusOfPortThatCantBeRead)
{
    // With the second port online, the status of the group depends on the first port alone.
    setPortField(1, "state", "2");
    auto const getPortStatus = [&] {
        return selectProperties({"OperationalStatus"}, getFirstInstance(enumerate("ZMV_FCHBAFCPort")));
    };
    auto const getGroupStatus = [&] {
        return selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_FCHBAGroupSystemSpecificCollection"));
    };
    EXPECT_EQ(getPortStatus(), "OperationalStatus = {2};\n");
    server(R"(set /failures '{"updateAll": {"*": 1}}')");
    EXPECT_EQ(getPortStatus(), "OperationalStatus = {2};\n");
    EXPECT_EQ(getPortStatus(), "OperationalStatus = {2};\n")
        << "several failed readings between two passes must be treated as a single failure";
    // The pass allows the next failure to be counted. Together with the failure before it, this
    // makes two in a row, and the status changes from 2 to 0.
    server("pass ZMVFCHBA");
    EXPECT_EQ(getPortStatus(), "OperationalStatus = {0};\n");
    EXPECT_EQ(getGroupStatus(), "GroupOperationalStatus = {0};\n");
    // A successful reading with a fault comes between the two series of failures. It ends the
    // first series and gives the group the fault 6 that it must remember below.
    setPortField(0, "state", "7");
    server("set /failures null");
    server("pass ZMVFCHBA");
    EXPECT_EQ(getGroupStatus(), "GroupOperationalStatus = {6};\n");
    server(R"(set /failures '{"updateAll": {"*": 1}}')");
    // The result is ignored: the call is needed for its failed reading, the first of the second
    // series. The pass adds the second one.
    enumerate("ZMV_FCHBAFCPort");
    server("pass ZMVFCHBA");
    EXPECT_EQ(getPortStatus(), "OperationalStatus = {0};\n");
    EXPECT_EQ(getGroupStatus(), "GroupOperationalStatus = {6};\n");
}

TEST_F(FibreChannelTest, KeepsUnknownStatusWhenOtherAdapterBecomesReady)
{
    // The second adapter has no node name and so isn't ready. The enumeration that follows makes
    // the provider meet it before the first adapter starts to fail.
    server(R"(set /fibreChannel/0c:00.0 '{"ports": []}')");
    enumerate("ZMV_FCHBAFCPort");
    // The key limits the failure to the first adapter, so the second one can become ready in the
    // meantime. The two passes then supply the two failures that make the ports unknown.
    server(R"(set /failures '{"updateAll": {"0b:00.0": 1}}')");
    server("pass ZMVFCHBA");
    server("pass ZMVFCHBA");
    server(R"(set /fibreChannel/0c:00.0/nodeWWN '"N2"')");
    server("pass ZMVFCHBA");
    EXPECT_EQ(countInstances("ZMV_FCHBAPortController"), 2);
    // Both lines belong to ports of the first adapter, since the second adapter has none.
    // Publishing the second adapter must not reset them to their last good status.
    EXPECT_EQ(selectProperties({"OperationalStatus"}, enumerate("ZMV_FCHBASCSIProtocolController")),
              "OperationalStatus = {0};\nOperationalStatus = {0};\n");
}

// If an adapter is moved to another slot before it was ready, the library lists the other adapters at other positions.
TEST(FibreChannelKeysTest, PublishesEachAdapterOnceIfOtherAdapterIsMoved)
{
    auto description = serverWithOneAdapter;
    description["fibreChannel"] = Json::parse(R"({
        "04:00.0": {"serialNumber": "A"},
        "05:00.0": {"serialNumber": "B", "nodeWWN": "N2", "ports": [{"wwn": "P2", "state": 2}]},
        "06:00.0": {"serialNumber": "C"},
        "07:00.0": {"serialNumber": "D", "nodeWWN": "N4", "ports": [{"wwn": "P4", "state": 2}]}})");
    Server server(description);
    auto const getAdapterIds = [&] {
        return selectProperties({"DeviceID"}, server("enumerate ZMV_FCHBAPortController"));
    };
    // The result is ignored: the call makes the provider see the four adapters at their first
    // positions. Those in slots 04 and 06 have no node name and remain unpublished.
    getAdapterIds();
    // With slot 04 gone, the adapter in slot 06 moves from the third position to the second, and
    // the one in slot 07 takes the third. A provider that relied on the old position would read
    // adapter D a second time and never find C.
    server("set /fibreChannel/04:00.0 null");
    server(R"(set /fibreChannel/06:00.0/nodeWWN '"N3"')");
    server("pass ZMVFCHBA");
    EXPECT_EQ(getAdapterIds(), "DeviceID = \"N2:B:1\";\nDeviceID = \"N3:C:1\";\nDeviceID = \"N4:D:1\";\n");
    // The status is still unknown although both ports with a state are online.
    EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, server("enumerate ZMV_FCHBAGroupSystemSpecificCollection")),
              "GroupOperationalStatus = {0};\n");
    // Adapter A returns in another slot and is now ready. It must get the number 1, so its earlier
    // entry in slot 04 must not count as another adapter with the same serial number.
    server(R"(set /fibreChannel/08:00.0 '{"serialNumber": "A", "nodeWWN": "N1"}')");
    server("pass ZMVFCHBA");
    EXPECT_EQ(getAdapterIds(), "DeviceID = \"N2:B:1\";\nDeviceID = \"N3:C:1\";\nDeviceID = \"N4:D:1\";\n"
                               "DeviceID = \"N1:A:1\";\n");
}

// While the drivers are still being loaded, the library may list the second adapter of a card without the first one.
TEST(FibreChannelKeysTest, NumbersAdaptersCorrectlyIfFirstAdapterIsFoundLater)
{
    auto description = serverWithOneAdapter;
    description["fibreChannel"] = Json::parse(R"({
        "04:00.1": {"serialNumber": "A"},
        "05:00.0": {"serialNumber": "B", "nodeWWN": "N3"}})");
    Server server(description);
    auto const getAdapterIds = [&] {
        return selectProperties({"DeviceID"}, server("enumerate ZMV_FCHBAPortController"));
    };
    // The adapter 04:00.1 has no node name yet, so it isn't published and no number of it is
    // visible to clients. This leaves room to number it correctly later.
    EXPECT_EQ(getAdapterIds(), "DeviceID = \"N3:B:1\";\n");
    server(R"(set /fibreChannel '{
        "04:00.0": {"serialNumber": "A", "nodeWWN": "N1"},
        "04:00.1": {"serialNumber": "A", "nodeWWN": "N2"},
        "05:00.0": {"serialNumber": "B", "nodeWWN": "N3"}}')");
    server("pass ZMVFCHBA");
    // The late adapter 04:00.0 gets the number 1 and 04:00.1 the number 2. Had 04:00.1 kept the
    // number 1 from the time when it was alone, both adapters would have claimed A:1. The adapter
    // with N3, already published, keeps its ID.
    EXPECT_EQ(getAdapterIds(), "DeviceID = \"N1:A:1\";\nDeviceID = \"N2:A:2\";\nDeviceID = \"N3:B:1\";\n");
}

TEST(FibreChannelKeysTest, KeepsKeysIfOtherAdapterCantBeRead)
{
    auto description = serverWithOneAdapter;
    description["fibreChannel"] = Json::parse(R"({
        "04:00.0": {"serialNumber": "A", "nodeWWN": "N1", "ports": [{"wwn": "P1", "state": 2}]},
        "04:00.1": {"serialNumber": "A", "nodeWWN": "N2", "ports": [{"wwn": "P2", "state": 2}]}})");
    // The failure is part of the description from which the server starts, so the first adapter is
    // unreadable from the very first search.
    description["failures"]["FcHbaAdapter"]["04:00.0"] = 5;
    Server server(description);
    auto const getControllerIds = [&] {
        return selectProperties({"DeviceID"}, server("enumerate ZMV_FCHBAPortController"));
    };
    auto const getGroupStatus = [&] {
        return selectProperties({"GroupOperationalStatus"}, server("enumerate ZMV_FCHBAGroupSystemSpecificCollection"));
    };
    // The unreadable adapter still takes the number 1, so the second one gets its final number, 2,
    // at once. With the number 1 instead, its ID would have to change as soon as the first adapter
    // became readable.
    EXPECT_EQ(getControllerIds(), "DeviceID = \"N2:A:2\";\n");
    EXPECT_EQ(getGroupStatus(), "GroupOperationalStatus = {0};\n");
    // The failure moves to the other adapter: 04:00.0 can now be read for the first time, while
    // 04:00.1 is already published and must keep its ID. The group becomes OK since the new
    // failure concerns an adapter that is already known.
    server(R"(set /failures '{"FcHbaAdapter": {"04:00.1": 5}}')");
    server("pass ZMVFCHBA");
    EXPECT_EQ(getControllerIds(), "DeviceID = \"N1:A:1\";\nDeviceID = \"N2:A:2\";\n");
    EXPECT_EQ(getGroupStatus(), "GroupOperationalStatus = {2};\n");
}
