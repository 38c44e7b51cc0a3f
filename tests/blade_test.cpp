// Tests of the blade enclosure provider. The plug-in of the base server provider is loaded, too, because it publishes
// the computer system with which the blade enclosure is associated.
#include "ProviderTest.h"
#include "WarningCapture.h"

using machine::Json;
using testing::StartsWith;

namespace {

// Expected literals such as "Enclosure 7" or "blade3" have to match blade-server.json, which the
// constructor hands to ProviderTest together with the plug-in name. Tests that need other data
// either change it with a set command or, like BladeEnclosureDataTest, make their own Server.
class BladeEnclosureTest : public ProviderTest {
protected:
    BladeEnclosureTest() : ProviderTest("ZMVRackvaneLite", "blade-server.json") {}
};

} // namespace

// Compares whole instances as text, so a property that is added, dropped, renamed or moved makes
// the test fail, not only a wrong value.
TEST_F(BladeEnclosureTest, PublishesEnclosureWithAllProperties)
{
    EXPECT_EQ(enumerate("ZMV_AutoStartRackvane"), R"(instance of ZMV_AutoStartRackvane {
    ProviderName = "ZMVRackvaneLite";
    WorkerMethodNameSpace = "root/vrt";
    WorkerPollInterval = 30;
    WorkerPollIntervalStagger = 32;
    ProviderStartedHostname = "blade3";
};
)");
    // IdentifyingDescriptions and OtherIdentifyingInfo belong together by index: "VRT:ProductID"
    // describes "E16-16B", and "CIM:Model:SerialNumber" describes the model and the serial number
    // joined by a colon.
    EXPECT_EQ(enumerate("ZMV_BladeEnclosureCS"), R"(instance of ZMV_BladeEnclosureCS {
    CreationClassName = "ZMV_BladeEnclosureCS";
    Name = "enclosure7.example";
    EnclosureName = "Enclosure 7";
    Caption = "JQ Rackvane enclosure Enclosure 7";
    Description = "JQ Rackvane enclosure Enclosure 7";
    ElementName = "JQ Rackvane enclosure Enclosure 7";
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Server Blade Enclosure and Frame Warden status: OK"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    Dedicated = {2};
    OtherDedicatedDescriptions = {"Modular"};
    ProductID = "E16-16B";
    SerialNumber = "EN16000007";
    IdentifyingDescriptions = {"VRT:ProductID", "CIM:Model:SerialNumber"};
    OtherIdentifyingInfo = {"E16-16B", "Kestrel E16:EN16000007"};
    NameFormat = "DNSName";
    ManagementIPAddress = "192.0.2.70";
    ManagementURL = "https://192.0.2.70";
    RackName = "Rack 4";
    RackUID = "5A4D5652-0016-4B32-8004-02005E200000";
};
)");
    // The version "3.21" is split at the dot into MajorVersion 3 and MinorVersion 21. Name repeats
    // the caption of the enclosure, so it changes when the enclosure is renamed.
    EXPECT_EQ(enumerate("ZMV_BladeEnclosureFW"), R"(instance of ZMV_BladeEnclosureFW {
    InstanceID = "VRT:ZMV_BladeEnclosureFW:1";
    Caption = "Server Blade Enclosure Firmware";
    Description = "JQ Server Blade Enclosure Firmware";
    ElementName = "FWD";
    Name = "JQ Rackvane enclosure Enclosure 7";
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Server Blade Enclosure Firmware status: OK"};
    Manufacturer = "Jorvaq";
    IdentityInfoValue = {"VRT:FWD"};
    IdentityInfoType = {"CIM:SoftwareFamily"};
    Classifications = {10};
    ClassificationDescriptions = {"JQ Server Blade Enclosure Firmware"};
    VersionString = "3.21";
    MajorVersion = 3;
    MinorVersion = 21;
};
)");
    // The group status repeats the status and the status text of the enclosure.
    EXPECT_EQ(enumerate("ZMV_BladeEnclosureCollection"), R"(instance of ZMV_BladeEnclosureCollection {
    InstanceID = "VRT:ZMV_BladeEnclosureCollection:1";
    Description = "A collection of server blade enclosures with group aggregate status";
    ElementName = "Server Blade Enclosure Collection";
    Caption = "Server Blade Enclosure Collection";
    GroupOperationalStatus = {2};
    GroupStatusDescriptions = {"Server Blade Enclosure and Frame Warden status: OK"};
};
)");
    // The bay number 3 is used in the key Name, in the position and in the texts, so a wrong bay
    // would show up in several properties at once.
    EXPECT_EQ(enumerate("ZMV_BladeCSLocation"), R"(instance of ZMV_BladeCSLocation {
    Name = "VRT:ZMV_BladeCSLocation:3";
    PhysicalPosition = "3";
    Description = "Blade Computer System Bay Location 3";
    ElementName = "Blade Computer System Bay Location 3";
    Caption = "Blade Computer System Bay Location 3";
    ElementLocationTag = "blade3";
    ElementLocationTagDesc = 24;
    LocationInformation = {"3"};
    LocationInfoDesc = {14};
};
)");
    // The text holds a count followed by class names without their ZMV_ prefix. The first five are
    // the classes compared above, the other six are associations. A new class published by the
    // plug-in has to be added here.
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 AutoStartRackvane BladeEnclosureCS BladeEnclosureFW BladeEnclosureCollection BladeCSLocation "
              "BladeEnclosureGroupHostedCollection BladeCSElementLocation RackvaneComponent "
              "MemberOfBladeEnclosureCollection BladeEnclosureElementFWIdentity "
              "BladeEnclosureInstalledFWIdentity");
}

TEST_F(BladeEnclosureTest, AssociatesEnclosureWithServer)
{
    // Only the start is compared, because the computer system comes from the base server provider,
    // and the rest of the list isn't the concern of this test.
    EXPECT_THAT(countAssociatedInstances(getPath("ZMV_ComputerSystem")),
                StartsWith("1 BladeCSLocation, 1 BladeEnclosureCS, 1 BladeEnclosureCollection, "));
    // The firmware is counted twice although there is one instance of it: both
    // BladeEnclosureElementFWIdentity and BladeEnclosureInstalledFWIdentity lead to it.
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_BladeEnclosureCS")),
              "1 BladeEnclosureCollection, 2 BladeEnclosureFW, 1 ComputerSystem");
    EXPECT_EQ(selectProperties({"UpgradeCondition", "ElementSoftwareStatus"},
                               enumerate("ZMV_BladeEnclosureElementFWIdentity")),
              "UpgradeCondition = 3;\nElementSoftwareStatus = {6, 2};\n");
}

TEST(BladeEnclosureDataTest, CanBeIncomplete)
{
    // Leaves out the name, the status, the product, the addresses, the rack and the bay, and uses
    // a firmware version that isn't made of two numbers.
    Server server(
        Json::parse(R"({"host": {"name": "srv1"}, "blade": {"enclosureSerial": "SN1", "enclosureFirmware": "3a"}})"));
    // Has to exist before the first request, because the list compared at the end covers the
    // enumerations as well as both passes.
    WarningCapture warnings;
    // Missing data is treated in two ways. Optional properties such as EnclosureName, ProductID
    // and RackName are left out, while Name and the entries of OtherIdentifyingInfo become
    // "Unknown", which keeps the two parallel arrays at the same length. The caption ends without
    // a trailing space.
    EXPECT_EQ(server("enumerate ZMV_BladeEnclosureCS"), R"(instance of ZMV_BladeEnclosureCS {
    CreationClassName = "ZMV_BladeEnclosureCS";
    Name = "Unknown";
    Caption = "JQ Rackvane enclosure";
    Description = "JQ Rackvane enclosure";
    ElementName = "JQ Rackvane enclosure";
    HealthState = 0;
    OperationalStatus = {0};
    StatusDescriptions = {"Server Blade Enclosure and Frame Warden status: Unknown"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    Dedicated = {2};
    OtherDedicatedDescriptions = {"Modular"};
    SerialNumber = "SN1";
    IdentifyingDescriptions = {"VRT:ProductID", "CIM:Model:SerialNumber"};
    OtherIdentifyingInfo = {"Unknown", "Unknown:SN1"};
    NameFormat = "DNSName";
};
)");
    // "3a" has no numeric parts to split, so the text is published as it is and MajorVersion is
    // absent. selectProperties then prints no line for it.
    EXPECT_EQ(selectProperties({"Name", "VersionString", "MajorVersion"}, server("enumerate ZMV_BladeEnclosureFW")),
              "Name = \"JQ Rackvane enclosure\";\nVersionString = \"3a\";\n");
    EXPECT_EQ(server("names ZMV_BladeCSLocation"),
              "//srv1/root/vrt:ZMV_BladeCSLocation.Name="
              "\"VRT:ZMV_BladeCSLocation:Unknown\",PhysicalPosition=\"Unknown\"\n");
    // Two passes, but one expected line: the warning about the unreadable status must not be
    // repeated in each pass.
    server("pass ZMVRackvaneLite");
    server("pass ZMVRackvaneLite");
    EXPECT_THAT(warnings.takeLines(), testing::ElementsAre("the status of the enclosure can't be read"));
}

TEST_F(BladeEnclosureTest, IncludesEnclosureInStatusOfServer)
{
    // The pass has to come first, because it carries the changed status of the enclosure over to
    // the computer system, which the other plug-in publishes.
    auto const runPassAndGetStatus = [&] {
        EXPECT_EQ(server("pass ZMVRackvaneLite"), "ZMVRackvaneLite: return = 0;\n");
        return selectProperties({"OperationalStatus", "OperationalStatusClassNames"}, enumerate("ZMV_ComputerSystem"));
    };
    // The two arrays belong together by index: the first status is that of the server, the second
    // that of the enclosure collection. Only the status of the enclosure is set below, yet both
    // numbers follow it.
    auto const formatStatus = [](std::string const& statuses) {
        return "OperationalStatus = {" + statuses +
               "};\nOperationalStatusClassNames = {\"ZMV_ComputerSystem\", \"ZMV_BladeEnclosureCollection\"};\n";
    };
    server("set /blade/status 3");
    EXPECT_EQ(runPassAndGetStatus(), formatStatus("3, 3"));
    server("set /blade/status 6");
    EXPECT_EQ(runPassAndGetStatus(), formatStatus("6, 6"));
    EXPECT_EQ(selectProperties({"OperationalStatus"}, enumerate("ZMV_BladeEnclosureCS")), "OperationalStatus = {6};\n");

    // The failure stays set during both passes below. The first one keeps status 6, the second one
    // in a row turns it into 0.
    server(R"(set /failures '{"BladeMRA": {"*": 1}}')");
    EXPECT_EQ(runPassAndGetStatus(), formatStatus("6, 6")) << "a single failure doesn't change the status";
    EXPECT_EQ(runPassAndGetStatus(), formatStatus("0, 0"));
}

TEST_F(BladeEnclosureTest, UpdatesPropertiesInEachPass)
{
    // Both classes have a property called Name, so the order of the two parts tells them apart:
    // the enclosure comes first, the firmware second.
    auto const runPassAndGetProperties = [&] {
        server("pass ZMVRackvaneLite");
        return selectProperties({"Name", "EnclosureName", "ManagementIPAddress", "RackName"},
                                enumerate("ZMV_BladeEnclosureCS")) +
               selectProperties({"Name", "VersionString"}, enumerate("ZMV_BladeEnclosureFW"));
    };
    // Name is still "enclosure7.example" although enclosureDNS is changed below, whereas the other
    // changed values are taken over.
    auto const expected = R"(Name = "enclosure7.example";
EnclosureName = "E8";
ManagementIPAddress = "192.0.2.80";
RackName = "Rack 4";
Name = "JQ Rackvane enclosure E8";
VersionString = "4.01";
)";
    // Runs a pass with the original data first, so that the changes below meet values which have
    // already been read, including the rack name.
    runPassAndGetProperties();
    server(R"(set /blade/enclosureDNS '"enclosure8.example"')");
    server(R"(set /blade/enclosureName '"E8"')");
    server(R"(set /blade/enclosureIP '"192.0.2.80"')");
    server(R"(set /blade/enclosureFirmware '"4.01"')");
    server("set /blade/rackName null");
    EXPECT_EQ(runPassAndGetProperties(), expected) << "a property keeps its value if the new value is missing";
    server(R"(set /failures '{"BladeMRA": {"*": 1}}')");
    // Needs two failing passes, because a single failure wouldn't change the status either. Unlike
    // the status, these properties keep their last values.
    runPassAndGetProperties();
    EXPECT_EQ(runPassAndGetProperties(), expected);
}

TEST_F(BladeEnclosureTest, PublishesEnclosureOnceItCanBeRead)
{
    // Set before the first request, so that the provider starts without ever having read the
    // enclosure.
    server(R"(set /failures '{"BladeMRA": {"*": 1}}')");
    EXPECT_EQ(enumerate("ZMV_BladeEnclosureCS"), "");
    server("pass ZMVRackvaneLite");
    // Replaces the whole failures object. From here on the factory fails instead of the adapter,
    // which is the other way in which reading can go wrong.
    server(R"(set /failures '{"BladeMRAFactory": {"*": 1}}')");
    server("pass ZMVRackvaneLite");
    EXPECT_EQ(enumerate("ZMV_BladeEnclosureCS"), "");
    server("set /failures null");
    // One successful pass is enough to publish the enclosure; the provider needn't be loaded
    // again.
    server("pass ZMVRackvaneLite");
    EXPECT_EQ(countInstances("ZMV_BladeEnclosureCS"), 1);
}

TEST_F(BladeEnclosureTest, RejectsUnknownMethodsAndSubscriptions)
{
    EXPECT_EQ(server("invoke ZMV_AutoStartRackvane Reset"), "error 17 ERR_METHOD_NOT_FOUND: Reset\n");
    // Calls the manager directly, because a text command would turn the error into output, as in
    // the line above, and no exception would reach the test.
    EXPECT_THROW(server.manager().enableIndications({}, "ZMVRackvaneLite"), cimom::CimError);
}

TEST(BladeEnclosureDataTest, IsMissingOnRackServer)
{
    Server server("rack-server.json");
    EXPECT_EQ(server("enumerate ZMV_BladeEnclosureCollection"), "");
    // A server without an enclosure is no error: the pass still returns 0.
    EXPECT_EQ(server("pass ZMVRackvaneLite"), "ZMVRackvaneLite: return = 0;\n");
}
