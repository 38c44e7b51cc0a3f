// The management processors' plug-in, beside that of the base server.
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

// The processor has a way of its own to the host.
Json const rack = Json::parse(R"json({
    "host": {"name": "srv1", "files": {"/dev/jqmirel-d0ccb0": ""}},
    "bmc": {"variables": {}},
    "pci": {"1a:04.2": {"subVendorId": "0x5A4D", "subDeviceId": "0xB206"}},
    "mp": {"enabled": true, "hardwareVersion": 3, "interfaceVersion": 4, "generation": 3, "uniqueId": "RK1MP",
           "firmware": "1.82", "firmwareDate": "2012-05-17 13:45:30", "selfTest": 0, "selfTestMask": "0xFFFF",
           "loginThreshold": 3, "licence": {"kinds": 2, "key": "SECRETKEY0"},
           "nic": {"enabled": true, "link": 2, "mac": "02:00:5E:10:00:0A", "address": "192.0.2.20",
                   "mask": "255.255.255.0", "gateway": "192.0.2.1", "hostName": "mp1"}}})json");

// Two, which only the BMC knows.
Json const rackWithTwo = Json::parse(R"json({
    "host": {"name": "srv1"},
    "bmc": {"variables": {}, "nics": [{"address": "192.0.2.20"}, {"address": "192.0.2.21"}]}})json");

class ManagementProcessors : public ProviderTest {
protected:
    ManagementProcessors() : ProviderTest("DEVIRIzed", rack) {}

    std::string status() { return selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_MPCollection")); }
};

enum : int { up = 2, failed = 3, unplugged = 4 }; // "link"

char const* const loadDriver = R"(set /host/files '{"/dev/jqmirel-d0ccb0": ""}')";

std::function<void()> whileOpening; // the way to the processor, for the next one who does

} // namespace

bool SMIFMRI::openMP()
{
    if (auto const other = std::exchange(whileOpening, nullptr))
        other();
    return reinterpret_cast<bool (*)(SMIFMRI*)>(dlsym(RTLD_NEXT, "_ZN7SMIFMRI6openMPEv"))(this);
}

TEST_F(ManagementProcessors, ArePublished)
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
    EXPECT_EQ(describeAssociated(getPath("ZMV_ManagementProcessor")),
              "1 ComputerSystem, 1 MPCollection, 2 MPFirmware, 1 ManagementController");
    EXPECT_THAT(server("invoke ZMV_ManagementProcessor Foo"), StartsWith("error 17 ERR_METHOD_NOT_FOUND: Foo"));
}

TEST_F(ManagementProcessors, AreAsWellAsTheirNetworkInterface)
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

TEST_F(ManagementProcessors, AreWellWhenTheyAreSwitchedOff)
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

TEST_F(ManagementProcessors, TellWhenTheirStatusChanges)
{
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("set /mp/nic/link 9"); // not defined
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("set /mp/nic/link " + std::to_string(unplugged));
    EXPECT_EQ(status(), "GroupOperationalStatus = {2};\n") << "as of the last pass";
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

TEST_F(ManagementProcessors, ReportTheirTroubles)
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
    EXPECT_EQ(runPassAndGetEvents(), "") << "another error, but no new one";
    server("set /mp/loginThresholdPassed false");
    runPassAndGetEvents();
    server("set /mp/loginThresholdPassed true");
    EXPECT_EQ(runPassAndGetEvents(), "5 trap 9003 flags 8");

    server(R"(set /failures '{"getResponse": {"2": -1}}')");
    EXPECT_EQ(runPassAndGetEvents(), "") << "may be busy";
    EXPECT_EQ(selectProperties({"EventID", "TrapID", "varbind3", "IndicationOIDs"}, runPassAndGetAlerts()),
              "EventID = \"7\";\nTrapID = 9006;\n"
              "IndicationOIDs = {\"1.3.6.1.4.1.32473.0.9006\", \"\", \"\", \"-1\"};\n");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

TEST_F(ManagementProcessors, ArePublishedOnceTheyAnswer)
{
    server("subscribe");
    server("set /pci null"); // nothing else tells of it
    server(R"(set /failures '{"openMP": {"*": -1}}')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "7 trap 9006 flags 8");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_ManagementProcessor") + countInstances("ZMV_MPCollection"), 0);
    server(R"(set /failures '{"getResponse": {"2": -1}}')");
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(runPassAndGetEvents(), "") << "it is still silent about itself";
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_ManagementProcessor") + countInstances("ZMV_MPCollection"), 2);
}

TEST_F(ManagementProcessors, ArePublishedThoughTheyDontKnowACommand)
{
    server("subscribe");
    server("set /mp/loginThresholdPassed true");
    server(R"(set /failures '{"getResponse": {"93": -1, "110": -1}}')");
    EXPECT_EQ(runPassAndGetEvents(), "5 trap 9003 flags 8");
    EXPECT_EQ(runPassAndGetEvents(), "");
    std::string const name = "Caption = \"Integrated Farwatch 3 (Mirel 3) (Active)\";\n";
    EXPECT_EQ(selectProperties({"Caption", "ActiveLicense"}, enumerate("ZMV_ManagementProcessor")),
              name + "ActiveLicense = 0;\n");
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"Caption", "ActiveLicense"}, enumerate("ZMV_ManagementProcessor")),
              name + "ActiveLicense = 3;\n");
}

// The network interface fails and somebody tries passwords, while one of the commands isn't answered from the start on.
TEST(ManagementProcessor, IsWatchedThoughACommandFails)
{
    std::string const login = "5 trap 9003 flags 8", silence = "7 trap 9006 flags 8", network = "4";
    struct {
        char const* command;
        std::string events;
        std::string eventsAfterwards; // when it is answered
        char const* status;           // of the whole before anything has failed
    } const cases[] = {
        {"", login + ", " + network, "", "{2}"},
        {"2", silence + ", " + network, login, "{2}"},
        {"50", login, "", "{0}"}, // an interface that has failed from the start is no news
        {"103", login + ", " + network, "", "{2}"},
        {"*", silence, login, "{0}"},
    };
    std::string healthy;
    for (auto const& [command, events, eventsAfterwards, status] : cases) {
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
                  "GroupOperationalStatus = " + std::string(status) + ";\n");
        server("set /mp/nic/link " + std::to_string(failed));
        server("set /mp/loginThresholdPassed true");
        EXPECT_EQ(runPassAndGetEvents(), events);

        server("set /failures null");
        EXPECT_EQ(runPassAndGetEvents(), eventsAfterwards);
        server("set /mp/nic/link " + std::to_string(up));
        EXPECT_EQ(runPassAndGetEvents(), "2");
        auto const now = server("enumerate ZMV_ManagementProcessor") + server("enumerate ZMV_ManagementController") +
                         server("enumerate ZMV_MPFirmware") + server("enumerate ZMV_MPCollection");
        if (healthy.empty())
            healthy = now;
        EXPECT_EQ(now, healthy);
    }
}

TEST_F(ManagementProcessors, AreUnknownAfterTwoPassesWithoutAnAnswer)
{
    server("subscribe");
    runPassAndGetEvents();
    server(R"(set /failures '{"getResponse": {"50": -1}}')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(status(), "GroupOperationalStatus = {2};\n");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(status(), "GroupOperationalStatus = {0};\n");
    EXPECT_EQ(selectProperties({"HealthState"}, enumerate("ZMV_ManagementProcessor")), "HealthState = 0;\n");
    server("set /mp/nic/link " + std::to_string(failed));
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "4");
}

TEST_F(ManagementProcessors, HaveTheAddressThatTheyGetLater)
{
    auto const address = [this] {
        return selectProperties({"IPv4Address", "URL"}, enumerate("ZMV_ManagementProcessor"));
    };
    server("set /mp/nic/link " + std::to_string(unplugged));
    EXPECT_EQ(address(), "IPv4Address = \"0.0.0.0\";\nURL = \"https://0.0.0.0\";\n");
    std::string const known = "IPv4Address = \"192.0.2.20\";\nURL = \"https://192.0.2.20\";\n";
    server("set /mp/nic/link " + std::to_string(up));
    EXPECT_EQ(address(), known);
    server("set /mp/nic/link " + std::to_string(unplugged));
    EXPECT_EQ(address(), known);
}

TEST_F(ManagementProcessors, HaveTheNameThatTheyHaveNow)
{
    auto const name = [this] { return selectProperties({"HostName"}, enumerate("ZMV_ManagementProcessor")); };
    EXPECT_EQ(name(), "HostName = \"mp1\";\n");
    server(R"(set /mp/nic/hostName '"mp9"')");
    EXPECT_EQ(name(), "HostName = \"mp9\";\n");
}

TEST(ManagementProcessorsOfTheBmc, HaveTheNamesThatTheyHaveNow)
{
    Server server(rackWithTwo);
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

// What the provider tells after one more pass.
std::string allAfterPass(Server& server)
{
    server("pass DEVIRIzed");
    std::string all;
    for (auto const& [className, nameSpace, provider, library] : server.manager().registry().getPublishedClasses()) {
        if (provider == "DEVIRIzed")
            all += server("enumerate " + className);
    }
    return all;
}

TEST(ManagementProcessorWithALateDriver, IsToldByTheBmcUntilItAnswers)
{
    auto facts = rack;
    facts["bmc"]["nics"] = rackWithTwo["bmc"]["nics"];
    auto const withDriver = [&] {
        Server server(facts);
        return allAfterPass(server);
    }();
    facts["host"].erase("files");
    for (auto const* bmc : {"{}", R"({"*": 5})"}) { // which may be silent from the start on
        SCOPED_TRACE(bmc);
        Server server(facts);
        server("set /failures '{\"BMC_open\": " + std::string(bmc) + ", \"getResponse\": {\"*\": -1}}'");
        auto const withoutDriver = allAfterPass(server);
        server(loadDriver);
        EXPECT_EQ(allAfterPass(server), withoutDriver);
        server("set /failures/getResponse null");
        EXPECT_EQ(allAfterPass(server), withDriver);
        EXPECT_EQ(allAfterPass(server), withDriver);
    }
}

TEST(ManagementProcessorWithALateDriver, RaisesAllAlertsAndKeepsWhatClientsChose)
{
    auto facts = rackWithTwo;
    facts["mp"] = rack["mp"];
    Server server(facts);
    auto const runPassAndGetEvents = [&] {
        server("pass DEVIRIzed");
        return summarizeEvents(server("alerts"));
    };
    auto const include = [&](char const* value) {
        auto const memberships = server("names ZMV_MPMemberOfCollection");
        server("modify " + memberships.substr(0, memberships.find('\n')) + " Included=boolean:" + value);
    };
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    include("false");
    server("set /mp/nic/link " + std::to_string(failed));
    server("set /mp/loginThresholdPassed true");
    server(loadDriver);
    EXPECT_EQ(runPassAndGetEvents(), "5 trap 9003 flags 8, 1");
    EXPECT_EQ(selectProperties({"Included"}, server("enumerate ZMV_MPMemberOfCollection")), "Included = false;\n");
    include("true");
    EXPECT_EQ(runPassAndGetEvents(), "1, 4");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

TEST(ManagementProcessorWithALateDriver, HoldsUpNobodyWhileItHangs)
{
    Server server(rackWithTwo);
    server("pass DEVIRIzed");
    server(loadDriver);
    std::future<std::string> answer;
    whileOpening = [&] {
        answer = std::async(std::launch::async, [&] { return server("names ZMV_MPCollection"); });
        EXPECT_EQ(answer.wait_for(std::chrono::seconds(10)), std::future_status::ready);
    };
    server("pass DEVIRIzed");
    EXPECT_TRUE(answer.valid());
}

TEST(ManagementProcessorWithALateDriver, TellsThatItsNetworkHasFailed)
{
    auto facts = rackWithTwo;
    facts["mp"] = rack["mp"];
    facts["mp"]["nic"]["link"] = failed;
    Server server(facts);
    server("subscribe");
    server("pass DEVIRIzed");
    EXPECT_EQ(summarizeEvents(server("alerts")), "");
    server(loadDriver);
    server("pass DEVIRIzed");
    EXPECT_EQ(summarizeEvents(server("alerts")), "4") << "until now it was told to be well";
}

TEST_F(ManagementProcessors, AreFollowedWhenSomebodySwitchesThem)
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
        {"set /mp/nic/link 3", "", inactive}, // as somebody wants it
        {"set /mp/enabled true", "4", active},
        {R"(set /failures '{"getResponse": {"103": -1}}')", "", active}, // it doesn't tell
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

TEST(ManagementProcessorsOfTheBmc, AreFollowedWhenSomebodySwitchesThem)
{
    Server server(rackWithTwo);
    for (auto const& [enabled, states] : {std::pair("true", "EnabledState = 2;\nEnabledState = 2;\n"),
                                          std::pair("false", "EnabledState = 2;\nEnabledState = 3;\n"),
                                          std::pair("true", "EnabledState = 2;\nEnabledState = 2;\n")}) {
        server("set /bmc/nics/1/enabled " + std::string(enabled));
        server("pass DEVIRIzed");
        EXPECT_EQ(selectProperties({"EnabledState"}, server("enumerate ZMV_ManagementProcessor")), states);
    }
}

TEST_F(ManagementProcessors, HaveNoAddressWhenTheyTurnOutToBeSwitchedOff)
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

TEST_F(ManagementProcessors, AreNotSilentWhenTheyAreOlder)
{
    server("subscribe");
    server("set /mp/interfaceVersion 3");
    server(R"(set /failures '{"getResponse": {"103": -1}}')");
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"Caption"}, enumerate("ZMV_ManagementProcessor")),
              "Caption = \"Unknown (Inactive)\";\n");
}

TEST_F(ManagementProcessors, CanBeLeftOutOfTheStatus)
{
    auto const file = machine::Machine::current().getRootFolder() / "etc/cim/DEVIRIzed.txt";
    std::filesystem::create_directories(file); // so it can't be opened at first
    server("subscribe");
    runPassAndGetEvents();
    std::filesystem::remove(file);
    server("set /mp/nic/link " + std::to_string(failed));
    EXPECT_EQ(runPassAndGetEvents(), "4");
    auto const member = getPath("ZMV_MPMemberOfCollection");
    EXPECT_EQ(server("modify " + member + " Included=boolean:false"), "");
    EXPECT_EQ(status(), "GroupOperationalStatus = {2};\n");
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
    EXPECT_EQ(runPassAndGetEvents(), "") << "nothing has changed";
}

TEST(ManagementProcessorChoices, SurviveARestart)
{
    auto const run = [](std::string const& commands) { return runInNewProcess(rackWithTwo, commands); };
    auto const memberships = run("names ZMV_MPMemberOfCollection\n");
    auto const second = memberships.substr(memberships.find('\n') + 1);
    run("modify " + second.substr(0, second.find('\n')) + " Included=boolean:false\n");
    EXPECT_EQ(selectProperties({"Included"}, run("enumerate ZMV_MPMemberOfCollection\n")),
              "Included = true;\nIncluded = false;\n");
}

TEST_F(ManagementProcessors, AlwaysTellThatTheyAreWatched)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can make the flag file";
    server(R"(set /host/files '{"/dev/jqmirel-d0ccb0": "", "/tmp/ZMV.heartbeats": ""}')");
    runPassAndGetEvents();
    server("subscribe");
    EXPECT_EQ(selectProperties({"Summary"}, runPassAndGetAlerts()), "Summary = \"MP Heart Beat indication Id:2\";\n")
        << "the first one went out while alerts were off";
}
