// Tests of the management processor provider. The plug-in of the base server provider is loaded, too, because it
// publishes the computer system with which the management processor is associated.
#include "ProviderTest.h"

#include <SMIFMRI.h>

#include <chrono>
#include <functional>
#include <future>

#include <dlfcn.h>
#include <unistd.h>

using machine::Json;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// The suite reads the management processor of this server through its driver.
Json const rack = Json::parse(R"json({
    "host": {"name": "srv1", "files": {"/dev/jqmirel-d0ccb0": ""}},
    "bmc": {"variables": {}},
    "pci": {"1a:04.2": {"subVendorId": "0x5A4D", "subDeviceId": "0xB206"}},
    "mp": {"enabled": true, "hardwareVersion": 3, "interfaceVersion": 4, "generation": 3, "uniqueId": "RK1MP",
           "firmware": "1.82", "firmwareDate": "2012-05-17 13:45:30", "selfTest": 0, "selfTestMask": "0xFFFF",
           "loginThreshold": 3, "licence": {"kinds": 2, "key": "SECRETKEY0"},
           "nic": {"enabled": true, "link": 2, "mac": "02:00:5E:10:00:0A", "address": "192.0.2.20",
                   "mask": "255.255.255.0", "gateway": "192.0.2.1", "hostName": "mp1"}}})json");

// This server has two management processors. The suite reads them through the BMC, because the driver is missing.
Json const rackWithoutDriver = Json::parse(R"json({
    "host": {"name": "srv1"},
    "bmc": {"variables": {}, "nics": [{"address": "192.0.2.20"}, {"address": "192.0.2.21"}]}})json");

class ManagementProcessorTest : public ProviderTest {
protected:
    ManagementProcessorTest() : ProviderTest("DEVIRIzed", rack) {}

    std::string getCollectionStatus()
    {
        return selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_MPCollection"));
    }
};

enum : int { up = 2, failed = 3, unplugged = 4 }; // values of the field "link"

char const* const loadDriverCommand = R"(set /host/files '{"/dev/jqmirel-d0ccb0": ""}')";

// A test can set this function. The suite calls it once, when it next opens the driver of the management processor.
std::function<void()> openMPHook;

} // namespace

// Replaces the function of the same name in the library ZMVMPMRI. Calls openMPHook first, and then the original
// function.
bool SMIFMRI::openMP()
{
    if (auto const hook = std::exchange(openMPHook, nullptr))
        hook();
    auto* const original = dlsym(RTLD_NEXT, "_ZN7SMIFMRI6openMPEv"); // the mangled name of this function
    EXPECT_TRUE(original) << "the function has been renamed, or its parameters have changed";
    return reinterpret_cast<bool (*)(SMIFMRI*)>(original)(this);
}

TEST_F(ManagementProcessorTest, PublishesManagementProcessorWithAllProperties)
{
    EXPECT_EQ(enumerate("ZMV_AutoStartMP"), R"(instance of ZMV_AutoStartMP {
    ProviderName = "DEVIRIzed";
    WorkerMethodNameSpace = "root/vrt";
    WorkerPollInterval = 30;
    WorkerPollIntervalStagger = 30;
    ProviderStartedHostname = "srv1";
};
)");
    EXPECT_EQ(enumerate("ZMV_ManagementProcessor"), R"mp(instance of ZMV_ManagementProcessor {
    CreationClassName = "ZMV_ManagementProcessor";
    Name = "VRT:ZMV_ManagementProcessor:1";
    Caption = "Integrated Farwatch 3 (Mirel 3) (Active)";
    Description = "JQ Management Processor - Integrated Farwatch 3 (Mirel 3)";
    ElementName = "Integrated Farwatch 3 (Mirel 3) (Active)";
    HealthState = 5;
    EnabledState = 2;
    RequestedState = 12;
    EnabledDefault = 2;
    ResetCapability = 4;
    ControllerType = 9;
    OperationalStatus = {2, 2};
    StatusDescriptions = {"Management Processor Status: OK", "Management Processor NIC Status: OK"};
    Dedicated = {14};
    HardwareVersion = 3;
    UniqueIdentifier = "RK1MP";
    HostName = "mp1";
    IPAddress = "192.0.2.20";
    IPv4Address = "192.0.2.20";
    IPv4SubnetMask = "255.255.255.0";
    PermanentAddress = "02005E10000A";
    GatewayIPAddresses = {"192.0.2.1"};
    URL = "https://192.0.2.20";
    SupportedProtocols = {0};
    NICCondition = {2};
    ActiveLicense = 3;
};
)mp");
    EXPECT_EQ(enumerate("ZMV_ManagementController"), R"mp(instance of ZMV_ManagementController {
    CreationClassName = "ZMV_ManagementController";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "VRT:ZMV_ManagementController:1";
    Caption = "Integrated Farwatch 3 (Mirel 3) (Active)";
    Description = "JQ Management Processor Controller - Integrated Farwatch 3 (Mirel 3)";
    ElementName = "Integrated Farwatch 3 (Mirel 3) (Active)";
    EnabledState = 2;
    RequestedState = 12;
    EnabledDefault = 2;
    ProtocolSupported = 20;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Management Processor Controller Status: OK"};
};
)mp");
    EXPECT_EQ(enumerate("ZMV_MPFirmware"), R"mp(instance of ZMV_MPFirmware {
    InstanceID = "VRT:ZMV_MPFirmware:1";
    Caption = "Management Processor Firmware";
    Description = "JQ Management Processor Firmware";
    ElementName = "KV9";
    Name = "Integrated Farwatch 3 (Mirel 3)";
    Manufacturer = "Jorvaq";
    IdentityInfoValue = {"VRT:KV9"};
    IdentityInfoType = {"CIM:SoftwareFamily"};
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Management Processor Firmware Status: OK"};
    VersionString = "1.82";
    MajorVersion = 1;
    MinorVersion = 82;
    ReleaseDate = "20120517134530.000000+000";
    Classifications = {10};
    ClassificationDescriptions = {"JQ Management Processor Firmware"};
};
)mp");
    EXPECT_EQ(enumerate("ZMV_MPConsolidatedStatusView"), R"mp(instance of ZMV_MPConsolidatedStatusView {
    InstanceID = "VRT:ZMV_MPConsolidatedStatusView:1";
    ElementName = "Consolidated Status View for ZMV_MPCollection";
    Caption = "Consolidated Status View for ZMV_MPCollection";
    GroupCreationOperationalStatus = 2;
    GroupCreationClassName = "ZMV_MPCollection";
    MemberCreationClassNames = {"ZMV_ManagementProcessor"};
    MemberObjectPaths = {"//srv1/root/vrt:ZMV_ManagementProcessor.CreationClassName=\"ZMV_ManagementProcessor\",Name=\"VRT:ZMV_ManagementProcessor:1\""};
    MemberOperationalStatus = {2};
    MemberStatusIncluded = {true};
};
)mp");
    EXPECT_THAT(enumerate("ZMV_MPControllerPCIDevice"), HasSubstr("VRT:ZMV_PCIDevice:0000:1a:04.2"));
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 AutoStartMP ManagementProcessor ManagementController MPFirmware MPCollection "
              "MPConsolidatedStatusView MPControllerMP MPControllerPCIDevice MPElementFirmwareIdentity "
              "MPInstalledFirmwareIdentity MPComponentCS MPHostedCollection MPMemberOfCollection "
              "MPScopedConsolidatedStatusView");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_ManagementProcessor")),
              "1 ComputerSystem, 1 MPCollection, 2 MPFirmware, 1 ManagementController");
    EXPECT_THAT(server("invoke ZMV_ManagementProcessor Foo"), StartsWith("error 17 ERR_METHOD_NOT_FOUND: Foo"));
}

TEST_F(ManagementProcessorTest, DerivesStatusFromNetworkPort)
{
    struct {
        char const* command;
        char const* expected;
    } const cases[] = {
        {"set /mp/nic/link 3", R"(HealthState = 20;
OperationalStatus = {6, 6};
StatusDescriptions = {"Management Processor Status: Error", "Management Processor NIC Status: NIC failed"};
)"},
        {"set /mp/nic/link 4", R"(HealthState = 10;
OperationalStatus = {3, 3};
StatusDescriptions = {"Management Processor Status: Degraded", "Management Processor NIC Status: NIC disconnected"};
)"},
        {"set /mp/nic/link 9", R"(HealthState = 0;
OperationalStatus = {0, 0};
StatusDescriptions = {"Management Processor Status: Unknown", "Management Processor NIC Status: Unknown"};
)"},
        {"set /mp/nic/shared true", R"(HealthState = 5;
OperationalStatus = {2, 15};
StatusDescriptions = {"Management Processor Status: OK", "Management Processor NIC Status: Not in use, MP is utilizing host NIC"};
)"},
        {"set /mp/nic/enabled false", R"(HealthState = 5;
OperationalStatus = {2, 10};
StatusDescriptions = {"Management Processor Status: OK", "Management Processor NIC Status: NIC is disabled"};
)"},
    };
    for (auto const& [command, expected] : cases) {
        server(command);
        EXPECT_EQ(selectProperties({"HealthState", "OperationalStatus", "StatusDescriptions"},
                                   enumerate("ZMV_ManagementProcessor")),
                  expected)
            << command;
    }
}

TEST_F(ManagementProcessorTest, ReportsStatusOkIfSwitchedOff)
{
    server("set /mp/enabled false");
    server("set /mp/nic/link 3");
    EXPECT_EQ(selectProperties({"Caption", "EnabledState", "OperationalStatus", "StatusDescriptions"},
                               enumerate("ZMV_ManagementProcessor")),
              R"mp(Caption = "Integrated Farwatch 3 (Mirel 3) (Inactive)";
EnabledState = 3;
OperationalStatus = {2};
StatusDescriptions = {"Management Processor Status: OK"};
)mp");
}

TEST_F(ManagementProcessorTest, SendsAlertsWhenStatusChanges)
{
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("set /mp/nic/link 9"); // an undefined state
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("set /mp/nic/link " + std::to_string(unplugged));
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {2};\n")
        << "the command enumerate shows the status of the last pass";
    EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, server("get " + getPath("ZMV_MPCollection"))),
              "GroupOperationalStatus = {3};\n");
    auto const alerts = runPassAndGetAlerts();
    EXPECT_EQ(summarizeEvents(alerts), "3");
    EXPECT_THAT(alerts, HasSubstr("(Collection status changed from 2 to 3)\";"));
    EXPECT_THAT(alerts, HasSubstr("IndicationOIDs = {\"-1\", NULL, NULL, NULL};"));
    EXPECT_EQ(selectProperties({"OperationalStatus"}, enumerate("ZMV_ComputerSystem")).substr(0, 22),
              "OperationalStatus = {3");
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("set /mp/nic/link " + std::to_string(failed));
    EXPECT_EQ(runPassAndGetEvents(), "4");
    server("set /mp/nic/link " + std::to_string(up));
    EXPECT_EQ(runPassAndGetEvents(), "2");
}

TEST_F(ManagementProcessorTest, SendsAlertsForFailedLoginsSelfTestAndInterface)
{
    server("set /mp/loginThresholdPassed true");
    server("set /mp/selfTest 4");
    server("subscribe");
    EXPECT_EQ(selectProperties({"EventID", "TrapID", "tlvHoTrapFlags", "sysName", "varbind3", "IndicationOIDs"},
                               runPassAndGetAlerts()),
              R"(EventID = "5";
TrapID = 9003;
tlvHoTrapFlags = 8;
sysName = "srv1";
varbind3 = 3;
IndicationOIDs = {"1.3.6.1.4.1.32473.0.9003", "", "", "1.3.6.1.4.1.32473.9.2.2.14"};
EventID = "6";
TrapID = 9005;
tlvHoTrapFlags = 8;
sysName = "srv1";
varbind3 = 4;
IndicationOIDs = {"1.3.6.1.4.1.32473.0.9005", "", "", "1.3.6.1.4.1.32473.9.2.2.9"};
)");
    server("set /mp/selfTest 6");
    EXPECT_EQ(runPassAndGetEvents(), "") << "the self-test had already failed";
    server("set /mp/loginThresholdPassed false");
    runPassAndGetEvents();
    server("set /mp/loginThresholdPassed true");
    EXPECT_EQ(runPassAndGetEvents(), "5 trap 9003 flags 8");

    server(R"(set /failures '{"getResponse": {"2": -1}}')");
    EXPECT_EQ(runPassAndGetEvents(), "") << "the management processor may only be busy";
    EXPECT_EQ(selectProperties({"EventID", "TrapID", "varbind3", "IndicationOIDs"}, runPassAndGetAlerts()),
              "EventID = \"7\";\nTrapID = 9006;\n"
              "IndicationOIDs = {\"1.3.6.1.4.1.32473.0.9006\", \"\", \"\", \"-1\"};\n");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

TEST_F(ManagementProcessorTest, PublishesManagementProcessorOnceItResponds)
{
    server("subscribe");
    server("set /pci null"); // Otherwise, the PCI devices would show that the server has a management processor.
    server(R"(set /failures '{"openMP": {"*": -1}}')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "7 trap 9006 flags 8");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_ManagementProcessor") + countInstances("ZMV_MPCollection"), 0);
    server(R"(set /failures '{"getResponse": {"2": -1}}')");
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(runPassAndGetEvents(), "") << "the command that reads its versions still fails";
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_ManagementProcessor") + countInstances("ZMV_MPCollection"), 2);
}

TEST_F(ManagementProcessorTest, PublishesManagementProcessorEvenIfSomeCommandsFail)
{
    server("subscribe");
    server("set /mp/loginThresholdPassed true");
    server(R"(set /failures '{"getResponse": {"93": -1, "110": -1}}')");
    EXPECT_EQ(runPassAndGetEvents(), "5 trap 9003 flags 8");
    EXPECT_EQ(runPassAndGetEvents(), "");
    std::string const caption = "Caption = \"Integrated Farwatch 3 (Mirel 3) (Active)\";\n";
    EXPECT_EQ(selectProperties({"Caption", "ActiveLicense"}, enumerate("ZMV_ManagementProcessor")),
              caption + "ActiveLicense = 0;\n");
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"Caption", "ActiveLicense"}, enumerate("ZMV_ManagementProcessor")),
              caption + "ActiveLicense = 3;\n");
}

// In each case, a different command to the management processor fails from the start. After the first pass, the network
// port fails, and there are too many failed log-ins.
TEST(ManagementProcessorMonitoringTest, ContinuesIfCommandsFail)
{
    std::string const loginAlert = "5 trap 9003 flags 8", interfaceAlert = "7 trap 9006 flags 8", networkAlert = "4";
    struct {
        char const* command;             // the command that fails; "*": all commands fail; empty: no command fails
        std::string events;              // raised while the command fails
        std::string eventsAfterRecovery; // raised when the command works again
        char const* initialStatus;       // of the collection, before the network port fails
    } const cases[] = {
        {"", loginAlert + ", " + networkAlert, "", "{2}"},
        // Command 2 reads the versions of the management processor.
        {"2", interfaceAlert + ", " + networkAlert, loginAlert, "{2}"},
        // Command 50 reads the network port. No alert is sent if the port has already failed when it is read for the
        // first time.
        {"50", loginAlert, "", "{0}"},
        // Command 103 reads whether the management processor is switched on.
        {"103", loginAlert + ", " + networkAlert, "", "{2}"},
        {"*", interfaceAlert, loginAlert, "{0}"},
    };
    std::string instancesInFirstCase;
    for (auto const& [command, events, eventsAfterRecovery, initialStatus] : cases) {
        SCOPED_TRACE(command);
        Server server(rack);
        auto const runPassAndGetEvents = [&] {
            server("pass DEVIRIzed");
            return summarizeEvents(server("alerts"));
        };
        server("set /failures '{\"getResponse\": {\"" + std::string(command) + "\": -1}}'");
        server("subscribe");
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, server("enumerate ZMV_MPCollection")),
                  "GroupOperationalStatus = " + std::string(initialStatus) + ";\n");
        server("set /mp/nic/link " + std::to_string(failed));
        server("set /mp/loginThresholdPassed true");
        EXPECT_EQ(runPassAndGetEvents(), events);

        server("set /failures null");
        EXPECT_EQ(runPassAndGetEvents(), eventsAfterRecovery);
        server("set /mp/nic/link " + std::to_string(up));
        EXPECT_EQ(runPassAndGetEvents(), "2");
        auto const instances = server("enumerate ZMV_ManagementProcessor") +
                               server("enumerate ZMV_ManagementController") + server("enumerate ZMV_MPFirmware") +
                               server("enumerate ZMV_MPCollection");
        if (instancesInFirstCase.empty())
            instancesInFirstCase = instances;
        EXPECT_EQ(instances, instancesInFirstCase);
    }
}

TEST_F(ManagementProcessorTest, ReportsUnknownStatusAfterTwoFailedReadingsInARow)
{
    server("subscribe");
    runPassAndGetEvents();
    server(R"(set /failures '{"getResponse": {"50": -1}}')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {2};\n");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {0};\n");
    EXPECT_EQ(selectProperties({"HealthState"}, enumerate("ZMV_ManagementProcessor")), "HealthState = 0;\n");
    server("set /mp/nic/link " + std::to_string(failed));
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "4");
}

TEST_F(ManagementProcessorTest, PublishesLastKnownIpAddress)
{
    auto const getAddressAndUrl = [this] {
        return selectProperties({"IPv4Address", "URL"}, enumerate("ZMV_ManagementProcessor"));
    };
    server("set /mp/nic/link " + std::to_string(unplugged));
    EXPECT_EQ(getAddressAndUrl(), "IPv4Address = \"0.0.0.0\";\nURL = \"https://0.0.0.0\";\n");
    std::string const knownAddress = "IPv4Address = \"192.0.2.20\";\nURL = \"https://192.0.2.20\";\n";
    server("set /mp/nic/link " + std::to_string(up));
    EXPECT_EQ(getAddressAndUrl(), knownAddress);
    server("set /mp/nic/link " + std::to_string(unplugged));
    EXPECT_EQ(getAddressAndUrl(), knownAddress);
}

TEST_F(ManagementProcessorTest, PublishesCurrentHostName)
{
    auto const getHostName = [this] { return selectProperties({"HostName"}, enumerate("ZMV_ManagementProcessor")); };
    EXPECT_EQ(getHostName(), "HostName = \"mp1\";\n");
    server(R"(set /mp/nic/hostName '"mp9"')");
    EXPECT_EQ(getHostName(), "HostName = \"mp9\";\n");
}

// The BMC first reports new settings of the known network ports. Then it reports a port with a different MAC address in
// the place of the first port. The provider must ignore the settings of the new port.
TEST(ManagementProcessorWithoutDriverTest, UpdatesNetworkSettingsUnlessPortWasReplaced)
{
    Server server(rackWithoutDriver);
    server("enumerate ZMV_ManagementProcessor");
    for (auto const* nics : {R"([{"address": "192.0.2.30", "hostName": "mp9"}, {"address": "192.0.2.31"}])",
                             R"([{"address": "192.0.2.40", "hostName": "mp10", "mac": "02:00:5E:10:00:40"}])"}) {
        server("set /bmc/nics '" + std::string(nics) + "'");
        server("pass DEVIRIzed");
        EXPECT_EQ(selectProperties({"HostName", "IPv4Address"}, server("enumerate ZMV_ManagementProcessor")),
                  "HostName = \"mp9\";\nIPv4Address = \"192.0.2.30\";\n"
                  "HostName = \"mp9\";\nIPv4Address = \"192.0.2.31\";\n")
            << nics;
    }
}

// Runs a pass of the management processor provider, and returns all instances that it publishes.
std::string runPassAndGetAllInstances(Server& server)
{
    server("pass DEVIRIzed");
    std::string instances;
    for (auto const& [className, nameSpace, provider, library] : server.manager().registry().getPublishedClasses()) {
        if (provider == "DEVIRIzed")
            instances += server("enumerate " + className);
    }
    return instances;
}

TEST(ManagementProcessorDriverTest, IsUsedInsteadOfBmcOnceItResponds)
{
    auto description = rack;
    description["bmc"]["nics"] = rackWithoutDriver["bmc"]["nics"];
    auto const instancesWithDriver = [&] {
        Server server(description);
        return runPassAndGetAllInstances(server);
    }();
    description["host"].erase("files");
    for (auto const* bmcFailures : {"{}", R"({"*": 5})"}) {
        SCOPED_TRACE(bmcFailures);
        Server server(description);
        server("set /failures '{\"BMC_open\": " + std::string(bmcFailures) + ", \"getResponse\": {\"*\": -1}}'");
        auto const instancesWithoutDriver = runPassAndGetAllInstances(server);
        server(loadDriverCommand);
        EXPECT_EQ(runPassAndGetAllInstances(server), instancesWithoutDriver);
        server("set /failures/getResponse null");
        EXPECT_EQ(runPassAndGetAllInstances(server), instancesWithDriver);
        EXPECT_EQ(runPassAndGetAllInstances(server), instancesWithDriver);
    }
}

TEST(ManagementProcessorDriverTest, KeepsChoicesAndPendingAlertsWhenLoaded)
{
    auto description = rackWithoutDriver;
    description["mp"] = rack["mp"];
    Server server(description);
    auto const runPassAndGetEvents = [&] {
        server("pass DEVIRIzed");
        return summarizeEvents(server("alerts"));
    };
    auto const setIncluded = [&](char const* value) {
        auto const memberships = server("names ZMV_MPMemberOfCollection");
        server("modify " + memberships.substr(0, memberships.find('\n')) + " Included=boolean:" + value);
    };
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    setIncluded("false");
    server("set /mp/nic/link " + std::to_string(failed));
    server("set /mp/loginThresholdPassed true");
    server(loadDriverCommand);
    EXPECT_EQ(runPassAndGetEvents(), "5 trap 9003 flags 8, 1");
    EXPECT_EQ(selectProperties({"Included"}, server("enumerate ZMV_MPMemberOfCollection")), "Included = false;\n");
    setIncluded("true");
    EXPECT_EQ(runPassAndGetEvents(), "1, 4");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

TEST(ManagementProcessorDriverTest, DoesntBlockClientsWhileItHangs)
{
    Server server(rackWithoutDriver);
    server("pass DEVIRIzed");
    server(loadDriverCommand);
    std::future<std::string> response;
    openMPHook = [&] {
        response = std::async(std::launch::async, [&] { return server("names ZMV_MPCollection"); });
        EXPECT_EQ(response.wait_for(std::chrono::seconds(30)), std::future_status::ready);
    };
    server("pass DEVIRIzed");
    EXPECT_TRUE(response.valid());
}

TEST(ManagementProcessorDriverTest, RevealsFailureOfNetworkPort)
{
    auto description = rackWithoutDriver;
    description["mp"] = rack["mp"];
    description["mp"]["nic"]["link"] = failed;
    Server server(description);
    server("subscribe");
    server("pass DEVIRIzed");
    EXPECT_EQ(summarizeEvents(server("alerts")), "");
    server(loadDriverCommand);
    server("pass DEVIRIzed");
    EXPECT_EQ(summarizeEvents(server("alerts")), "4") << "the status was OK until the driver was loaded";
}

TEST_F(ManagementProcessorTest, NoticesWhenItIsSwitchedOnOrOff)
{
    std::string const name = "Integrated Farwatch 3 (Mirel 3)";
    std::string const active = "Caption = \"" + name + " (Active)\";\n";
    std::string const inactive = "Caption = \"" + name + " (Inactive)\";\n";
    struct {
        char const* command;
        char const* events;
        std::string const& caption;
    } const steps[] = {
        {"set /mp/enabled false", "", inactive},
        {"set /mp/nic/link 3", "", inactive}, // no alert, because the management processor is switched off
        {"set /mp/enabled true", "4", active},
        // Command 103 reads whether the management processor is switched on.
        {R"(set /failures '{"getResponse": {"103": -1}}')", "", active},
        {"set /mp/enabled false", "", active},
        {"set /failures null", "2", inactive},
    };
    server("subscribe");
    for (auto const& [command, events, caption] : steps) {
        server(command);
        EXPECT_EQ(runPassAndGetEvents(), events) << command;
        EXPECT_EQ(selectProperties({"Caption"}, enumerate("ZMV_ManagementProcessor")), caption) << command;
    }
}

TEST(ManagementProcessorWithoutDriverTest, NoticesWhenItIsSwitchedOnOrOff)
{
    Server server(rackWithoutDriver);
    for (auto const& [enabled, states] : {std::pair("true", "EnabledState = 2;\nEnabledState = 2;\n"),
                                          std::pair("false", "EnabledState = 2;\nEnabledState = 3;\n"),
                                          std::pair("true", "EnabledState = 2;\nEnabledState = 2;\n")}) {
        server("set /bmc/nics/1/enabled " + std::string(enabled));
        server("pass DEVIRIzed");
        EXPECT_EQ(selectProperties({"EnabledState"}, server("enumerate ZMV_ManagementProcessor")), states);
    }
}

TEST_F(ManagementProcessorTest, HidesIpAddressOnceItIsKnownToBeSwitchedOff)
{
    server("set /mp/enabled false");
    server(R"(set /failures '{"getResponse": {"103": -1}}')");
    runPassAndGetEvents();
    server("set /failures null");
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"EnabledState", "IPv4Address", "IPv4SubnetMask", "SupportedProtocols"},
                               enumerate("ZMV_ManagementProcessor")),
              "EnabledState = 3;\nIPv4Address = \"0.0.0.0\";\nSupportedProtocols = {};\n");
}

TEST_F(ManagementProcessorTest, SendsNoAlertIfOlderInterfaceLacksCommand)
{
    server("subscribe");
    server("set /mp/interfaceVersion 3");
    server(R"(set /failures '{"getResponse": {"103": -1}}')");
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"Caption"}, enumerate("ZMV_ManagementProcessor")),
              "Caption = \"Unknown (Inactive)\";\n");
}

TEST_F(ManagementProcessorTest, ExcludesManagementProcessorFromStatusIfClientRequestsIt)
{
    auto const file = machine::Machine::current().getRootFolder() / "etc/cim/DEVIRIzed.txt";
    std::filesystem::create_directories(file); // A folder in place of the file can't be read.
    server("subscribe");
    runPassAndGetEvents();
    std::filesystem::remove(file);
    server("set /mp/nic/link " + std::to_string(failed));
    EXPECT_EQ(runPassAndGetEvents(), "4");
    auto const member = getPath("ZMV_MPMemberOfCollection");
    EXPECT_EQ(server("modify " + member + " Included=boolean:false"), "");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {2};\n");
    EXPECT_EQ(server("show /bmc/variables/XRHVM3"), "\"FE\"\n");
    EXPECT_EQ(selectProperties({"MemberOperationalStatus", "MemberStatusIncluded"},
                               enumerate("ZMV_MPConsolidatedStatusView")),
              "MemberOperationalStatus = {6};\nMemberStatusIncluded = {false};\n");
    auto const alerts = runPassAndGetAlerts();
    EXPECT_EQ(summarizeEvents(alerts), "1, 2");
    EXPECT_THAT(alerts, HasSubstr("AlertingManagedElement = \"//srv1/root/vrt:ZMV_MPCollection"));
    EXPECT_EQ(selectProperties({"OtherEventCategory"}, alerts),
              "OtherEventCategory = \"Consolidated Status Policy Changed\";\n");
    EXPECT_EQ(server("modify " + member + " Included=boolean:false"), "");
    EXPECT_EQ(runPassAndGetEvents(), "") << "the choice hasn't changed";
}

TEST(ManagementProcessorInclusionTest, RestoresChoicesAfterRestart)
{
    auto const run = [](std::string const& commands) { return runInNewProcess(rackWithoutDriver, commands); };
    auto const memberships = run("names ZMV_MPMemberOfCollection\n");
    auto const secondMembership = memberships.substr(memberships.find('\n') + 1);
    run("modify " + secondMembership.substr(0, secondMembership.find('\n')) + " Included=boolean:false\n");
    EXPECT_EQ(selectProperties({"Included"}, run("enumerate ZMV_MPMemberOfCollection\n")),
              "Included = true;\nIncluded = false;\n");
}

TEST_F(ManagementProcessorTest, SendsHeartbeatsEvenWithoutSubscribers)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can create the flag file";
    server(R"(set /host/files '{"/dev/jqmirel-d0ccb0": "", "/tmp/ZMV.heartbeats": ""}')");
    runPassAndGetEvents();
    server("subscribe");
    EXPECT_EQ(selectProperties({"Summary"}, runPassAndGetAlerts()), "Summary = \"MP Heart Beat indication Id:2\";\n")
        << "the first heartbeat was sent before the client subscribed";
}
