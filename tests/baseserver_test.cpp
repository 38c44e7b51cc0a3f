// Tests of the base server provider. The simulated server also has the provider "Poster" from the folder
// tests/providers/poster, which posts a status to the base server provider.
#include "LogCapture.h"
#include "ProviderTest.h"
#include "WarningCapture.h"
#include "clientOutput.h"
#include "failAfterTimeout.h"

#include <gmock/gmock.h>
#include <simulatedBmc.h>

#include <algorithm>
#include <atomic>
#include <ctime>
#include <future>
#include <set>
#include <thread>
#include <unistd.h>

using machine::Json;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// The tests share this description and alter single values with commands such as "set /bmc/log
// null", so its structure and the positions in its arrays matter: the hypervisor that has a start
// time is /cim/instances/1. The three log entries are dated 05:58:00, 05:59:00 and 05:59:10,
// shortly before the hypervisor's start at 06:00:00, which is why they count as events of the last
// boot. The host name "earlier" of the management processor shows whether the provider has
// overwritten it.
Json const serverDescription = Json::parse(R"json({
    "host": {"name": "esx1", "system": {"sysname": "VMkernel", "release": "5.1.0", "version": "#1 SMP"},
             "files": {"/dev/jqmirel-d0ccb0": ""}},
    "smbios": {
        "system": {"manufacturer": "JQ", "productName": "Kestrel", "version": "2", "serialNumber": "SN1",
                   "uuid": "5A4D5652-0024-4B32-8001-02005E100001", "skuNumber": "PID1"},
        "macInfo": {"macAddresses": ["02:00:5E:10:00:01"]},
        "chassis": {"chassisType": 151, "assetTag": "Unit 12"},
        "ipmiDevice": {},
        "tpmStatus": {"status": 1}},
    "bmc": {
        "leds": {"1": 0},
        "log": {
            "0": {"updated": "2026-01-01 05:58:00", "severity": 9, "class": 14, "code": 2, "data": "02"},
            "1": {"updated": "2026-01-01 05:59:00", "severity": 9, "class": 10, "code": 1, "data": [5, "No memory"]},
            "2": {"updated": "2026-01-01 05:59:10", "severity": 9, "class": 10, "code": 1, "data": [17, "No time"]}}},
    "mp": {"hardwareVersion": 3, "interfaceVersion": 4, "hostName": "earlier"},
    "firmware": [
        {"caption": "System ROM", "elementName": "K24", "version": "1.25", "identityInfo": "K24",
         "releaseDate": "2012-05-17 00:00:00", "active": true},
        {"version": "P61-x", "active": false}],
    "cim": {"instances": [
        {"class": "VMware_HypervisorSoftwareIdentity", "keys": {"InstanceID": "1"},
         "properties": {"ElementName": "Hypervisor 5.0 (Alt Boot Bank)"}},
        {"class": "VMware_HypervisorSoftwareIdentity", "keys": {"InstanceID": "2"},
         "properties": {"ElementName": "Hypervisor 5.1",
                        "LastStartTime": {"datetime": "20260101060000.000000+000"}}}]}})json");

// The path contains the host name, so it fits while the host is called "esx1". The test that
// renames the host spells out its paths instead. The single quotes are part of the string, because
// it is appended to commands as one argument.
std::string const systemPath =
    R"('//esx1/root/vrt:ZMV_ComputerSystem.CreationClassName="ZMV_ComputerSystem",Name="esx1"')";

// GoogleTest constructs a new fixture for each test, so a test starts with a Server made from the
// unchanged description. Changes made with "set" and posted statuses don't have to be undone at
// the end of a test.
class BaseServerTest : public testing::Test {
protected:
    // Returns the output of the command: "return = 0;" if the status was accepted, otherwise a
    // line with the error. The status is sent as uint16 because the provider rejects other types,
    // as RejectsInvalidRequests checks with uint32.
    std::string postStatus(std::string const& className, int status)
    {
        return server("invoke ZMV_ComputerSystem PostStatus ClassName=string:" + className +
                      " Status=uint16:" + std::to_string(status));
    }
    // The arguments contain name, type and value, for example "EventID=uint32:102", so that tests
    // can also send wrong types. The output is "return = 0;" if the event was accepted, and
    // "return = 3;" while an earlier one is still waiting to be sent.
    std::string sendTestIndication(std::string const& arguments)
    {
        return server("invoke ZMV_ComputerSystem SendTestIndication " + arguments);
    }
    // Runs a pass, and returns the given properties of all alerts that it sends.
    std::string runPassAndGetAlerts(std::set<std::string> const& properties)
    {
        // A pass has to return 0 even when the test makes reading operations fail. As this is an
        // EXPECT, the alerts are still fetched and compared if the pass returns something else.
        EXPECT_EQ(server("pass ZMVBaseServer"), "ZMVBaseServer: return = 0;\n");
        // An alert shows up in one call: tests call this function again and expect an empty string
        // to prove that nothing was sent twice. The properties appear in the order of the alert,
        // not in the sorted order of the set.
        return selectProperties(properties, server("alerts"));
    }

    Server server{serverDescription};
};

} // namespace

TEST_F(BaseServerTest, PublishesServerWithAllProperties)
{
    // The complete text is compared, so a new, missing or moved property makes the test fail.
    // OtherIdentifyingInfo belongs to IdentifyingDescriptions by position: the third description,
    // "CIM:Model:SerialNumber", has the value "Kestrel:SN1", and the fifth, "CIM:CorrelatableID",
    // joins UUID and MAC address with "::".
    EXPECT_EQ(server("enumerate ZMV_ComputerSystem"), R"(instance of ZMV_ComputerSystem {
    CreationClassName = "ZMV_ComputerSystem";
    Name = "esx1";
    ElementName = "esx1";
    NameFormat = "DNSName";
    PrimaryOwnerName = "not set";
    PrimaryOwnerContact = "not set";
    PrimaryOwnerPager = "not set";
    SecondaryOwnerName = "not set";
    SecondaryOwnerContact = "not set";
    SecondaryOwnerPager = "not set";
    Roles = {"not set"};
    EnabledState = 5;
    RequestedState = 12;
    Status = "OK";
    Description = "esx1";
    Caption = "esx1";
    TimeOfLastStateChange = "00000000000000.000000:000";
    ResetCapability = 4;
    Dedicated = {0};
    IdentifyingDescriptions = {"CIM:GUID", "CIM:MAC", "CIM:Model:SerialNumber", "CIM:Tag", "CIM:CorrelatableID", "VRT:ProductID", "VRT:ZMVTarget"};
    OtherIdentifyingInfo = {"5A4D5652-0024-4B32-8001-02005E100001", "02:00:5E:10:00:01", "Kestrel:SN1", "1", "5A4D5652-0024-4B32-8001-02005E100001::02:00:5E:10:00:01", "PID1", "x86-vmwarehost"};
    Model = "Kestrel";
    SerialNumber = "SN1";
    IdentifyingNumber = "5A4D5652-0024-4B32-8001-02005E100001";
    IncludedInSolution = false;
    LocationIndicator = 3;
    OperationalStatus = {2};
    OperationalStatusClassNames = {"ZMV_ComputerSystem"};
    StatusDescriptions = {"OK"};
    HealthState = 0;
};
)");
    // Only the beginning is compared, because LocalDateTime holds the current time. The expected
    // text therefore ends after the first digit of the year.
    EXPECT_THAT(server("enumerate ZMV_OperatingSystem"), StartsWith(R"(instance of ZMV_OperatingSystem {
    CreationClassName = "ZMV_OperatingSystem";
    CSCreationClassName = "ZMV_ComputerSystem";
    CSName = "esx1";
    Name = "VMkernel";
    ElementName = "VMkernel";
    OSType = 39;
    EnabledState = 2;
    RequestedState = 0;
    PrimaryStatus = 1;
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Operating System is operating properly"};
    Description = "#1 SMP";
    Version = "5.1.0";
    Caption = "Hypervisor 5.1";
    LastBootUpTime = "20260101060000.000000+000";
    OtherTypeDescription = "Embedded";
    LocalDateTime = "2)"));
    // The chassis type 151 of the description is published as 23: its highest bit is a separate
    // flag in SMBIOS, and 151 - 128 = 23. The asset tag "Unit 12" appears as UserTracking.
    EXPECT_EQ(server("enumerate ZMV_ComputerSystemChassis"), R"(instance of ZMV_ComputerSystemChassis {
    CreationClassName = "ZMV_ComputerSystemChassis";
    Tag = "1";
    Caption = "Physical Package for this system";
    Description = "Physical Package for this system";
    ElementName = "Kestrel";
    Name = "Kestrel";
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"System is Functional"};
    UserTracking = "Unit 12";
    Manufacturer = "JQ";
    Model = "Kestrel";
    ProductID = "PID1";
    SerialNumber = "SN1";
    TPMModule = 3;
    Version = "2";
    PoweredOn = true;
    RemovalConditions = 2;
    PackageType = 3;
    ChassisPackageType = 23;
    ChassisTypeDescription = "Rack Mount Chassis";
    RackMountable = 1;
};
)");
}

TEST_F(BaseServerTest, PublishesSoftwareAndFirmware)
{
    // This version belongs to the providers themselves and not to the simulated server, so it has
    // to be adapted here when they get a new version. The numbers are the parts of the string:
    // "03.02.00" gives 3, 2 and 0.
    EXPECT_EQ(selectProperties(
                  {"InstanceID", "VersionString", "MajorVersion", "MinorVersion", "RevisionNumber", "TargetOSTypes"},
                  server("enumerate ZMV_ZMVSoftwareIdentity")),
              "InstanceID = \"VRT:ZMV_ZMVSoftwareIdentity-1\";\n"
              "VersionString = \"03.02.00\";\n"
              "MajorVersion = 3;\n"
              "MinorVersion = 2;\n"
              "RevisionNumber = 0;\n"
              "TargetOSTypes = {39};\n");
    // The two entries check a complete and a sparse description. "1.25" is split into the major
    // version 1 and the minor version 25, whereas "P61-x" yields no numbers, so both properties
    // are missing. Caption, names and release date are also left out if the firmware doesn't have
    // them, instead of being published as empty strings.
    EXPECT_EQ(server("enumerate ZMV_SystemFirmware"), R"(instance of ZMV_SystemFirmware {
    InstanceID = "VRT:ZMV_SystemFirmware:1";
    Manufacturer = "JQ";
    IsEntity = true;
    Classifications = {11};
    ClassificationDescriptions = {"System Firmware"};
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"System Firmware Status: OK"};
    Caption = "System ROM";
    Name = "K24";
    ElementName = "K24";
    Description = "K24";
    VersionString = "1.25";
    MajorVersion = 1;
    MinorVersion = 25;
    IdentityInfoValue = {"K24"};
    IdentityInfoType = {"CIM:SoftwareFamily"};
    ReleaseDate = "20120517000000.000000+000";
};
instance of ZMV_SystemFirmware {
    InstanceID = "VRT:ZMV_SystemFirmware:2";
    Manufacturer = "JQ";
    IsEntity = true;
    Classifications = {11};
    ClassificationDescriptions = {"System Firmware"};
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"System Firmware Status: OK"};
    VersionString = "P61-x";
};
)");
}

TEST_F(BaseServerTest, AssociatesAllInstancesWithComputerSystem)
{
    std::string const operatingSystem =
        "//esx1/root/vrt:ZMV_OperatingSystem.CreationClassName=\"ZMV_OperatingSystem\","
        "CSCreationClassName=\"ZMV_ComputerSystem\",CSName=\"esx1\",Name=\"VMkernel\"\n";
    // The prefix ends just before the number of the firmware, so the expected text below completes
    // it with the number, a quotation mark and a line break.
    std::string const firmware = "//esx1/root/vrt:ZMV_SystemFirmware.InstanceID=\"VRT:ZMV_SystemFirmware:";
    // The operating system and both firmware instances are expected twice, the chassis and the
    // software identity once. The duplicates and the order are part of the comparison, so an
    // association that is added or removed changes the result.
    EXPECT_EQ(
        server("associatornames " + systemPath),
        operatingSystem + operatingSystem +
            "//esx1/root/vrt:ZMV_ComputerSystemChassis.CreationClassName=\"ZMV_ComputerSystemChassis\",Tag=\"1\"\n"
            "//esx1/root/vrt:ZMV_ZMVSoftwareIdentity.InstanceID=\"VRT:ZMV_ZMVSoftwareIdentity-1\"\n" +
            firmware + "1\"\n" + firmware + "1\"\n" + firmware + "2\"\n" + firmware + "2\"\n" +
            "//esx1/root/vrt:TEST_IPProtocolEndpoint.Name=\"vmk0\"\n"); // published by the provider "Poster"
    // The first firmware of the description is active and the second one isn't. This is what
    // distinguishes the two values of ElementSoftwareStatus: {6, 2} and {6, 4}.
    EXPECT_EQ(selectProperties({"PlatformGUID", "UpgradeCondition", "ElementSoftwareStatus"},
                               server("references " + systemPath)),
              "PlatformGUID = \"5A4D5652-0024-4B32-8001-02005E100001\";\n"
              "UpgradeCondition = 3;\n"
              "ElementSoftwareStatus = {6, 2};\n"
              "UpgradeCondition = 3;\n"
              "ElementSoftwareStatus = {6, 4};\n");
}

TEST_F(BaseServerTest, ReportsSameStatusThroughAssociations)
{
    // The posted error makes the status differ from that of a server without problems. An
    // association that returned a computer system with default values would therefore be noticed.
    postStatus("ZMV_FanCollection", 6);
    auto const system = server("get " + systemPath);
    for (auto const* className : {"ZMV_ComputerSystemChassis", "ZMV_OperatingSystem", "ZMV_SystemFirmware"}) {
        auto const names = server("names " + std::string(className));
        // The output has a line for each instance, and there are two for the firmware. The path of
        // the first one is enough, so the text is cut at the first line break.
        EXPECT_THAT(server("associators " + names.substr(0, names.find('\n'))), HasSubstr(system)) << className;
    }
}

TEST_F(BaseServerTest, CombinesPostedStatusesIntoStatusOfServer)
{
    // Each row posts a status for the same class, so it replaces the one of the previous row, and
    // OperationalStatus keeps two elements: the combined status and the posted one. For example, 5
    // (predicted failure) is combined into 6 (error) with the health state 20, while the second
    // element stays 5. The value 65535 is shown as unknown but counts as OK.
    struct {
        int postedStatus;
        char const* postedText;
        int consolidated;
        char const* consolidatedText;
        int healthState;
        char const* status;
    } const cases[] = {
        {0, "Unknown", 0, "Unknown", 0, "Unknown"},
        {1, "Other", 2, "OK", 5, "OK"},
        {2, "OK", 2, "OK", 5, "OK"},
        {3, "Degraded", 3, "Degraded", 10, "Degraded"},
        {4, "Stressed", 3, "Degraded", 10, "Degraded"},
        {5, "Predicted failure", 6, "Error", 20, "Error"},
        {6, "Error", 6, "Error", 20, "Error"},
        {7, "Non-recoverable error", 6, "Error", 20, "Error"},
        {8, "Starting", 2, "OK", 5, "OK"},
        {10, "Stopped", 3, "Degraded", 10, "Degraded"},
        {11, "In service", 3, "Degraded", 10, "Degraded"},
        {12, "No contact", 2, "OK", 5, "OK"},
        {13, "Lost communication", 6, "Error", 20, "Error"},
        {16, "Supporting entity in error", 6, "Error", 20, "Error"},
        {17, "Complete", 2, "OK", 5, "OK"},
        {65535, "Unknown", 2, "OK", 5, "OK"},
    };
    for (auto const& [postedStatus, postedText, consolidated, consolidatedText, healthState, status] : cases) {
        EXPECT_EQ(postStatus("ZMV_FanCollection", postedStatus), "return = 0;\n");
        // The explanation precedes the text for all combined statuses except 2 (OK), so it is also
        // expected for 0 (unknown).
        std::string const prefix = consolidated == 2 ? ""
                                                     : "One or more of the subsystems that make up this computer "
                                                       "system have an Operational status value of ";
        std::ostringstream expected;
        expected << "Status = \"" << status << "\";\n"
                 << "OperationalStatus = {" << consolidated << ", " << postedStatus << "};\n"
                 << "StatusDescriptions = {\"" << prefix << consolidatedText << "\", \"" << postedText << "\"};\n"
                 << "HealthState = " << healthState << ";\n";
        EXPECT_EQ(selectProperties({"Status", "OperationalStatus", "StatusDescriptions", "HealthState"},
                                   server("get " + systemPath)),
                  expected.str());
    }

    // Class names are case-sensitive and sorted with capitals first. "B" is posted twice, and its
    // later status 2 replaces the error 6, so the worst remaining status is the 3 of "b". The
    // 65535 of ZMV_FanCollection is left over from the last row of the table. This gives {3, 2, 2,
    // 65535, 3}, where the first element is the combined status.
    postStatus("b", 3);
    postStatus("B", 6);
    postStatus("A", 2);
    postStatus("B", 2);
    EXPECT_EQ(selectProperties({"OperationalStatus", "OperationalStatusClassNames"}, server("get " + systemPath)),
              "OperationalStatus = {3, 2, 2, 65535, 3};\n"
              "OperationalStatusClassNames = {\"ZMV_ComputerSystem\", \"A\", \"B\", \"ZMV_FanCollection\", \"b\"};\n");
}

TEST_F(BaseServerTest, IgnoresFailureThatBmcReportsAfterTimeout)
{
    auto const runPass = [this] { server("pass ZMVBaseServer"); };
    // This undisturbed pass lets the provider reach the BMC once before the failure. A BMC that
    // has never responded is reported as unknown after a single failed pass, as the next test
    // shows, and that is a different case.
    runPass();
    failAfterTimeout(runPass);
    runPass();
    EXPECT_EQ(selectProperties({"Status"}, server("get " + systemPath)), "Status = \"OK\";\n");
}

// Without the BMC, the suite can't find the fans and the power supplies, so it can't know whether the server works.
TEST_F(BaseServerTest, ReportsUnknownStatusWhileBmcDoesntRespond)
{
    // Each call counts as one check of the BMC. Once the status has been OK, one failed check is
    // tolerated and the second in a row changes it to unknown. That's why some calls below ignore
    // the result: they use up the tolerated failure.
    auto const runPassAndGetStatus = [&] {
        server("pass ZMVBaseServer");
        return selectProperties({"Status", "OperationalStatus"}, server("get " + systemPath));
    };
    // The second element is the status 2 posted for ZMV_MemoryCollection. It stays the same in
    // both strings, so they differ only in what the provider concludes from the BMC.
    std::string const ok = "Status = \"OK\";\nOperationalStatus = {2, 2};\n";
    std::string const unknown = "Status = \"Unknown\";\nOperationalStatus = {0, 2};\n";
    postStatus("ZMV_MemoryCollection", 2);
    // This comes before the first pass, so no earlier success exists that would excuse a failure,
    // and the first pass already reports the unknown status.
    server("set /bmc/reachable false");
    EXPECT_EQ(runPassAndGetStatus(), unknown) << "the BMC has never responded";
    // The BMC is still unreachable here. The status becomes OK because SMBIOS no longer lists a
    // BMC, so there is nothing that would have to respond.
    server("set /smbios/ipmiDevice null");
    EXPECT_EQ(runPassAndGetStatus(), ok) << "the server has no BMC";
    server("set /smbios/ipmiDevice {}");
    EXPECT_EQ(runPassAndGetStatus(), ok) << "a single failure doesn't change the status";
    EXPECT_EQ(runPassAndGetStatus(), unknown);
    server("set /smbios/ipmiDevice null");
    EXPECT_EQ(runPassAndGetStatus(), ok);

    server("set /smbios/ipmiDevice {}");
    // The key 98 makes BMC_open fail when it is asked to read the sensors, so the BMC can be
    // reachable without its sensors being readable.
    server(R"(set /failures '{"BMC_open": {"98": 5}}')");
    server("set /bmc/reachable true");
    runPassAndGetStatus();
    EXPECT_EQ(runPassAndGetStatus(), unknown) << "the sensors can't be read";
    server("set /failures null");
    EXPECT_EQ(runPassAndGetStatus(), ok);
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"*": -1}}')");
    runPassAndGetStatus();
    EXPECT_EQ(runPassAndGetStatus(), unknown) << "the event log can't be read, and may report faulty processors";
    // The key selects the requested entry: "*" above makes all of them fail, "0" just the first
    // request. One successful pass ends the unknown status, but two passes are needed here to show
    // that the failure of the first entry isn't merely tolerated once.
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"0": -1}}')");
    EXPECT_EQ(runPassAndGetStatus(), ok);
    EXPECT_EQ(runPassAndGetStatus(), ok) << "only the first entry of the event log can't be read";
    server("set /bmc/log null");
    EXPECT_EQ(runPassAndGetStatus(), ok) << "the event log is empty";
    server("set /failures null");
    server("set /bmc/reachable false");
    runPassAndGetStatus();
    EXPECT_EQ(runPassAndGetStatus(), unknown) << "the fans may not have been found yet";
    // A known problem takes precedence over missing knowledge: although the BMC still doesn't
    // respond, the posted status 3 makes the combined status degraded instead of unknown.
    postStatus("ZMV_MemoryCollection", 3);
    EXPECT_EQ(runPassAndGetStatus(), "Status = \"Degraded\";\nOperationalStatus = {3, 3};\n");
}

TEST_F(BaseServerTest, ReportsUnknownStatusIfRegularChecksHaveStopped)
{
    auto const getStatus = [this] { return selectProperties({"Status"}, server("enumerate ZMV_ComputerSystem")); };
    // Either command starts the period in which the status is believed: after waiting 200 it is
    // still OK, and after another 200 it is unknown, so the limit lies between 200 and 400. The
    // second round starts with the unknown status that the first one left, and thereby shows that
    // a pass restores it.
    for (auto const* const firstCommand : {"names ZMV_ComputerSystem", "pass ZMVBaseServer"}) {
        server(firstCommand);
        server("wait 200");
        EXPECT_EQ(getStatus(), "Status = \"OK\";\n");
        server("wait 200");
        EXPECT_EQ(getStatus(), "Status = \"Unknown\";\n");
    }
}

// A client must neither fill the memory with invented names, nor prevent a provider from posting its first status.
TEST_F(BaseServerTest, ForgetsOldestOfTooManyPostedStatuses)
{
    auto const getStatus = [this] { return selectProperties({"Status"}, server("get " + systemPath)); };
    // This is the only error among the posted statuses, so the status of the server reveals
    // whether the entry still exists. The wait makes it older than all entries that follow.
    postStatus("Oldest", 6);
    server("wait 1");
    // Together with "Oldest", these 99 names make 100 entries, which are all kept.
    for (int i = 1; i < 100; ++i)
        postStatus("Class" + std::to_string(i), 2);
    // Posting for a known name replaces its entry and needs no room, so nothing may be dropped and
    // the error remains.
    postStatus("Class1", 2);
    EXPECT_EQ(getStatus(), "Status = \"Error\";\n");
    // This is the 101st name. The result "Degraded" proves two things at once: the new status was
    // accepted, and "Oldest" was dropped, since its error would otherwise outweigh it.
    postStatus("ZMV_FanCollection", 3);
    EXPECT_EQ(getStatus(), "Status = \"Degraded\";\n");
    EXPECT_EQ(postStatus(std::string(257, 'a'), 2), "error 4 ERR_INVALID_PARAMETER: ClassName\n");
}

TEST_F(BaseServerTest, RejectsInvalidRequests)
{
    // The rows cover missing parameters, wrong types, values out of range and both parameters
    // together. The accepted event numbers are 101 to 103, so 100 and 104 test the limits. The
    // value 101 in the rows with uint16 and string is valid, so that just the type can be the
    // reason for the error.
    struct {
        char const* request;
        char const* response;
    } const cases[] = {
        {"PostStatus Status=uint16:3", "error 4 ERR_INVALID_PARAMETER: ClassName"},
        {"PostStatus ClassName=string:A", "error 4 ERR_INVALID_PARAMETER: Status"},
        {"PostStatus ClassName=string:A Status=uint32:3", "error 4 ERR_INVALID_PARAMETER: Status"},
        {"SendTestIndication", "error 4 ERR_INVALID_PARAMETER"},
        {"SendTestIndication EventID=uint32:101 TestIndicationID=uint32:101", "error 4 ERR_INVALID_PARAMETER"},
        {"SendTestIndication EventID=uint32:100",
         "error 4 ERR_INVALID_PARAMETER: Invalid value for EventID parameter in SendTestEvent()"},
        {"SendTestIndication TestIndicationID=uint32:104",
         "error 4 ERR_INVALID_PARAMETER: Invalid value for EventID parameter in SendTestEvent()"},
        {"SendTestIndication EventID=uint16:101",
         "error 4 ERR_INVALID_PARAMETER: Invalid type for EventID parameter in SendTestEvent()"},
        {"SendTestIndication TestIndicationID=string:101",
         "error 4 ERR_INVALID_PARAMETER: Invalid type for TestIndicationID parameter in SendTestEvent()"},
        {"SendTestIndication Event=uint32:101",
         "error 4 ERR_INVALID_PARAMETER: TestIndicationID parameter not found in SendTestEvent()"},
        {"Reset", "error 17 ERR_METHOD_NOT_FOUND"},
    };
    for (auto const& [request, response] : cases)
        EXPECT_EQ(server(std::string("invoke ZMV_ComputerSystem ") + request), std::string(response) + '\n') << request;
    EXPECT_EQ(server("get 'ZMV_ComputerSystem.CreationClassName=\"ZMV_ComputerSystem\",Name=\"esx2\"'"),
              "error 6 ERR_NOT_FOUND\n");
    // None of the rejected requests may leave a trace. A stored status would add a second element
    // here.
    EXPECT_EQ(selectProperties({"OperationalStatus"}, server("get " + systemPath)), "OperationalStatus = {2};\n");
}

TEST_F(BaseServerTest, SendsAlertsAboutLastBootOnce)
{
    std::set<std::string> const properties = {"PerceivedSeverity", "EventID",       "Summary",        "VariableNames",
                                              "VariableTypes",     "TrapID",        "VariableValues", "sysName",
                                              "tlvHoTrapFlags",    "IndicationOIDs"};
    // Without a subscriber, nothing is sent, and the alerts aren't marked as reported either: the
    // pass after "subscribe" still delivers them.
    EXPECT_EQ(runPassAndGetAlerts(properties), "");
    server("subscribe");
    // The two log entries about POST errors are combined into one alert, whose variables are pairs
    // of code and text: 5 with "No memory", 17 with "No time". The types follow the same pattern,
    // 3 for the number and 1 for the string. The trap number is also the last part of the first
    // OID.
    EXPECT_EQ(runPassAndGetAlerts(properties), R"(PerceivedSeverity = 2;
EventID = "1";
Summary = "WBEM Providers started indication Id:1";
IndicationOIDs = {"-1", NULL, NULL};
PerceivedSeverity = 5;
EventID = "2";
Summary = "Thermal reboot occurred";
TrapID = 6026;
sysName = "esx1";
tlvHoTrapFlags = 8;
IndicationOIDs = {"1.3.6.1.4.1.32473.0.6026", "", ""};
PerceivedSeverity = 5;
EventID = "1";
Summary = "POST errors occurred";
VariableNames = {"POST Error Code", "POST Error String", "POST Error Code", "POST Error String"};
VariableTypes = {3, 1, 3, 1};
VariableValues = {"5", "No memory", "17", "No time"};
TrapID = 6027;
sysName = "esx1";
tlvHoTrapFlags = 8;
IndicationOIDs = {"1.3.6.1.4.1.32473.0.6027", "", ""};
)");
    EXPECT_EQ(runPassAndGetAlerts(properties), "");
}

// The parameter is a value for the section "failures" of the server's description. It makes a reading operation fail.
class BaseServerFailureTest : public BaseServerTest, public testing::WithParamInterface<char const*> {};

TEST_P(BaseServerFailureTest, DoesntPreventAlertsAboutLastBoot)
{
    // The start of the hypervisor is moved to the current time and the log entries to one minute
    // before it. They still precede the boot, as in the original description, but the boot has
    // just happened.
    auto const now = std::time(nullptr);
    // The size is that of the pattern including its terminating zero: 14 digits plus 1. With less
    // space, strftime would not produce a usable string. UTC is used because the offset that is
    // appended below is +000.
    char startTime[sizeof "YYYYmmddHHMMSS"] = "";
    std::strftime(startTime, sizeof startTime, "%Y%m%d%H%M%S", std::gmtime(&now));
    server(std::string("set /cim/instances/1/properties/LastStartTime/datetime '\"") + startTime + ".000000+000\"'");
    for (auto const* const entry : {"0", "1", "2"})
        server(std::string("set /bmc/log/") + entry + "/updated " + std::to_string(now - 60));
    server(std::string("set /failures '") + GetParam() + "'");
    server("subscribe");
    LogCapture log("ZMVBaseServer:ComputerSystemMRAx86");
    // With some failures, the alerts may need more than one pass. Joining the output of two passes
    // allows this, but still requires the right order and no duplicates.
    auto alerts = runPassAndGetAlerts({"Summary", "VariableValues"});
    alerts += runPassAndGetAlerts({"Summary", "VariableValues"});
    EXPECT_EQ(alerts, "Summary = \"WBEM Providers started indication Id:1\";\n"
                      "Summary = \"Thermal reboot occurred\";\n"
                      "Summary = \"POST errors occurred\";\n"
                      "VariableValues = {\"5\", \"No memory\", \"17\", \"No time\"};\n");
    // Discards what the first two passes have logged, so that the check below sees just the
    // messages of the third one. The failure still exists at that time.
    log.takeLines();
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "");
    EXPECT_EQ(log.takeLines(), "") << "a lasting failure is logged only once";
}

// The log entries have the numbers 0 to 2, so a failure for entry 3 affects the attempt to read
// beyond the newest entry. The other values make BMC variables, the management processor and the
// search for the hypervisor fail.
INSTANTIATE_TEST_SUITE_P(, BaseServerFailureTest,
                         testing::Values(R"({"BMC_ZEL_get_entry": {"3": -1}})", R"({"BMC_EV_get": {"XRHVM1": -1}})",
                                         R"({"BMC_EV_get": {"XRHRN11": -1}})", R"({"getResponse": {"*": 1}})",
                                         R"({"enumerateInstances": {"VMware_HypervisorSoftwareIdentity": 2}})"));

// Each run takes place in its own process, so what the provider remembers in memory is lost in
// between. What it stores in the variables of the BMC is all that can prevent a second report.
TEST(LastBootTest, IsReportedOnceEvenIfObjectManagerIsRestarted)
{
    std::string const pass = "pass ZMVBaseServer\n";
    std::string const passWithAlerts = "subscribe\n" + pass;
    std::string const preventWritingVariables = "set /failures/BMC_EV_set '{\"*\": -1}'\n";
    std::string const startAlert = "Summary = \"WBEM Providers started indication Id:1\";\n";
    std::string const bootAlerts = "Summary = \"Thermal reboot occurred\";\nSummary = \"POST errors occurred\";\n";
    // Without a subscriber, as in the first two cases, nothing is reported and the boot is left
    // for the run after the restart. In the fourth case, storing fails during two passes and
    // succeeds in the third, so the provider has to keep trying after it has sent the alerts. The
    // alert about the start is expected after every restart.
    struct {
        std::string commands;
        std::string alertsBeforeRestart;
        std::string alertsAfterRestart;
    } const cases[] = {
        {"names ZMV_ComputerSystem\n", "", startAlert + bootAlerts},
        {pass, "", startAlert + bootAlerts},
        {passWithAlerts, startAlert + bootAlerts, startAlert},
        {preventWritingVariables + passWithAlerts + pass + "set /failures null\n" + pass, startAlert + bootAlerts,
         startAlert},
        // If the BMC can't store that the boot has been reported, it is reported again after the restart.
        {preventWritingVariables + passWithAlerts + pass, startAlert + bootAlerts, startAlert + bootAlerts},
    };
    auto const runAndGetAlerts = [](std::string const& commands) {
        // The output of the passes also contains their return values. selectProperties removes
        // these, so that just the summaries of the alerts are compared.
        return selectProperties({"Summary"}, runInNewProcess(serverDescription, commands + "alerts\n"));
    };
    for (auto const& [commands, alertsBeforeRestart, alertsAfterRestart] : cases) {
        // The first run begins with empty variables, so the cases don't influence each other. The
        // second run must not clear them, because it checks what the first one has stored.
        EXPECT_EQ(runAndGetAlerts("set /bmc/variables {}\n" + commands), alertsBeforeRestart) << commands;
        EXPECT_EQ(runAndGetAlerts(passWithAlerts), alertsAfterRestart) << commands;
    }
}

TEST_F(BaseServerTest, KeepsHostNameWhileItCantBeRead)
{
    // This request has to come before the failure, because the provider needs one chance to read
    // the name. The paths of the instances contain it, so equal output means that the known name
    // is still used.
    auto const names = server("names CIM_ManagedElement");
    server(R"(set /failures '{"gethostname": {"*": 5}}')");
    EXPECT_EQ(server("names CIM_ManagedElement"), names);
}

TEST_F(BaseServerTest, SendsHostNameToManagementProcessorOnceItResponds)
{
    LogCapture log("ZMVBaseServer");
    server(R"(set /failures '{"openMP": {"*": 1}}')");
    server("names ZMV_ComputerSystem");
    // The failure lasts for three passes, but the log may mention it once. The name isn't given up
    // meanwhile: the first pass after the failure sends it.
    for (int i = 0; i < 3; ++i)
        server("pass ZMVBaseServer");
    EXPECT_EQ(server("show /mp/hostName"), "\"earlier\"\n");
    EXPECT_EQ(countOccurrences("Host Name in MP", log.takeLines()), 1);
    server("set /failures null");
    server("pass ZMVBaseServer");
    EXPECT_EQ(server("show /mp/hostName"), "\"esx1\"\n");
    // Overwrites the name that was just sent. If a later pass sent "esx1" again, "other" would
    // disappear.
    server("set /mp/hostName '\"other\"'");
    server("pass ZMVBaseServer");
    EXPECT_EQ(server("show /mp/hostName"), "\"other\"\n") << "the name is sent only once";
}

TEST_F(BaseServerTest, SendsEachNewHostNameToManagementProcessor)
{
    LogCapture log("ZMVBaseServer");
    // The question mark is a marker that is replaced if the pass sends a name. Without it, a name
    // left by an earlier pass would look as if it had been sent again.
    auto const runPassAndGetSentName = [this] {
        server(R"(set /mp/hostName '"?"')");
        server("pass ZMVBaseServer");
        return server("show /mp/hostName");
    };
    server("set /host/files null");
    server("set /host/name '\"localhost\"'");
    EXPECT_EQ(runPassAndGetSentName(), "\"?\"\n") << "the driver of the management processor is missing";
    server(R"(set /host/files '{"/dev/jqmirel-d0ccb0": ""}')");
    // "localhost" was already the host name while the driver was missing, so it must be sent as
    // soon as the driver exists. The repeated "esx2" checks that the provider compares with the
    // name sent last, and not with all names it has ever sent.
    for (auto const* name : {"\"localhost\"", "\"esx2\"", "\"esx3\"", "\"esx2\""}) {
        server("set /host/name '" + std::string(name) + "'");
        EXPECT_EQ(runPassAndGetSentName(), name + std::string("\n"));
        EXPECT_EQ(runPassAndGetSentName(), "\"?\"\n") << "the name is sent only once";
    }
    EXPECT_EQ(countOccurrences("Host Name in MP", log.takeLines()), 0);
}

TEST_F(BaseServerTest, SendsAlertsAboutLastBootOnceItsTimeIsKnown)
{
    // While the hypervisor can't be found, the time of the boot is unknown, and the log entries
    // can't be assigned to it. The failure of the firmware adapter stays in place until the end,
    // to show that it doesn't hold back the alerts.
    server(R"(set /failures '{"SFWMRA": {"*": 1}, "enumerateInstances": {"VMware_HypervisorSoftwareIdentity": 2}}')");
    server("subscribe");
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "Summary = \"WBEM Providers started indication Id:1\";\n");
    server("set /failures/enumerateInstances null");
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}),
              "Summary = \"Thermal reboot occurred\";\nSummary = \"POST errors occurred\";\n");
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "") << "the firmware still can't be read, but this raises no alert";
    EXPECT_EQ(selectProperties({"Caption"}, server("enumerate ZMV_OperatingSystem")),
              "Caption = \"Hypervisor 5.1\";\n");
}

TEST_F(BaseServerTest, SendsAlertsAboutLastBootOnceBmcIsReachable)
{
    server("set /bmc/reachable false");
    server("subscribe");
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "Summary = \"WBEM Providers started indication Id:1\";\n");
    server("set /bmc/reachable true");
    // The alerts may come in either of the two passes after the BMC has become reachable, but not
    // in both.
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}) + runPassAndGetAlerts({"Summary"}),
              "Summary = \"Thermal reboot occurred\";\nSummary = \"POST errors occurred\";\n");
}

TEST_F(BaseServerTest, SendsMissingAlertsAboutLastBootOnceRestOfLogCanBeRead)
{
    // Entry 2 is the second POST error. The first pass therefore reports just the pair 5 and "No
    // memory". When the entry becomes readable, a further alert has to contain the missing pair
    // alone, without repeating the first one.
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"2": -1}}')");
    server("subscribe");
    EXPECT_EQ(runPassAndGetAlerts({"VariableValues"}), "VariableValues = {\"5\", \"No memory\"};\n");
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "");
    server("set /failures null");
    EXPECT_EQ(runPassAndGetAlerts({"VariableValues"}), "VariableValues = {\"17\", \"No time\"};\n");
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "");
}

TEST_F(BaseServerTest, KeepsOneTestEventUntilClientSubscribes)
{
    // An empty log yields no alerts about the last boot, so the expected output contains nothing
    // but the start and the test events.
    server("set /bmc/log null");
    EXPECT_EQ(sendTestIndication("TestIndicationID=uint32:102"), "return = 0;\n");
    // There is room for one waiting event. The event 102 occupies it, so 103 is refused until a
    // pass has delivered the first one to a subscriber. The pass without a subscriber below
    // doesn't discard it.
    EXPECT_EQ(sendTestIndication("EventID=uint32:103"), "return = 3;\n");
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "");
    server("subscribe");
    // The severity depends on the requested event: 102 leads to 3, and 103 later to 6. The numbers
    // in the summaries count the alerts: 1 for the start, then 2 and 3.
    EXPECT_EQ(runPassAndGetAlerts({"PerceivedSeverity", "Summary"}),
              "PerceivedSeverity = 2;\nSummary = \"WBEM Providers started indication Id:1\";\n"
              "PerceivedSeverity = 3;\nSummary = \"Test Event Id: 2\";\n");
    EXPECT_EQ(sendTestIndication("EventID=uint32:103"), "return = 0;\n");
    EXPECT_EQ(runPassAndGetAlerts({"PerceivedSeverity", "Summary"}),
              "PerceivedSeverity = 6;\nSummary = \"Test Event Id: 3\";\n");
}

TEST_F(BaseServerTest, SendsTestEventsAndHeartbeatsForFlagFiles)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can create the flag files";
    server("set /bmc/log null");
    server(R"(set /host/files '{"/tmp/ZMV.test": "", "/tmp/ZMV.heartbeats": ""}')");
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "");
    server("subscribe");
    // The flag for the test event works once, while the other one causes a heartbeat in every pass
    // with a subscriber. The next pass therefore sends number 4 as a heartbeat and no further test
    // event. The pass before the subscription uses up neither of them.
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "Summary = \"WBEM Providers started indication Id:1\";\n"
                                                "Summary = \"Base Server Heart Beat indication Id:2\";\n"
                                                "Summary = \"Test Event Id: 3\";\n");
    EXPECT_EQ(runPassAndGetAlerts({"Summary"}), "Summary = \"Base Server Heart Beat indication Id:4\";\n");
}

struct Boot {
    char const* name;
    // Run before the first pass, so the provider finds the changed server when it looks for the
    // cause of the boot.
    char const* command;
    char const* alerts; // except the alert about the start of the providers
};

// GoogleTest finds this function through the namespace of its argument and uses it to print the
// parameter. Otherwise, it would print the bytes of the structure, which contain addresses that
// differ between runs.
void PrintTo(Boot const& boot, std::ostream* out)
{
    *out << boot.name;
}

class BaseServerBootTest : public BaseServerTest, public testing::WithParamInterface<Boot> {};

TEST_P(BaseServerBootTest, SendsAlertForCauseOfBoot)
{
    server(GetParam().command);
    server("subscribe");
    EXPECT_EQ(runPassAndGetAlerts({"Summary", "TrapID"}),
              std::string("Summary = \"WBEM Providers started indication Id:1\";\n") + GetParam().alerts);
}

// The first three events have the same class and code, and just their data tells the cause: "86",
// "01" and "03", besides the "02" for heat in the common description. They replace the complete
// log, so no alert about POST errors follows. A trap number is expected only for the automatic
// recovery.
INSTANTIATE_TEST_SUITE_P(
    , BaseServerBootTest,
    testing::Values(
        Boot{"automatic recovery",
             R"(set /bmc/log '{"0": {"updated": "2026-01-01 05:58:00", "class": 14, "code": 2, "data": "86"}}')",
             "Summary = \"ASR reboot occurred\";\nTrapID = 6025;\n"},
        Boot{"fan failure",
             R"(set /bmc/log '{"0": {"updated": "2026-01-01 05:58:00", "class": 14, "code": 2, "data": "01"}}')",
             "Summary = \"Fan failure reboot occurred\";\n"},
        Boot{"voltage regulator failure",
             R"(set /bmc/log '{"0": {"updated": "2026-01-01 05:58:00", "class": 14, "code": 2, "data": "03"}}')",
             "Summary = \"VRM failure reboot occurred\";\n"},
        // If the time of the boot is unknown, the suite can't find out which events belong to this boot.
        Boot{"no hypervisor", "set /cim null", ""},
        Boot{"unreadable start time", R"(set /cim/instances/1/properties/LastStartTime '"May"')", ""}));

TEST_F(BaseServerTest, PublishesServerEvenIfMostDataCantBeRead)
{
    WarningCapture warnings;
    server(R"(set /failures '{"sfwMRAFactory": {"*": 1}, "openMP": {"*": 1}, "enumerateInstances": {"*": 1}}')");
    server("set /bmc/reachable false");
    server("set /smbios null");
    // Missing identification is published as empty parts: model and serial number leave just their
    // colon, and without UUID and MAC address a fixed text replaces the correlatable ID.
    // LocationIndicator is requested but not expected, because an unreadable light has no value.
    EXPECT_EQ(selectProperties({"Name", "Model", "OtherIdentifyingInfo", "LocationIndicator"},
                               server("enumerate ZMV_ComputerSystem")),
              "Name = \"esx1\";\n"
              "OtherIdentifyingInfo = {\"\", \"\", \":\", \"1\", \"Correlatable ID Not Defined\", \"\", "
              "\"x86-vmwarehost\"};\n"
              "Model = \"\";\n");
    EXPECT_EQ(selectProperties({"Caption", "LastBootUpTime"}, server("enumerate ZMV_OperatingSystem")),
              "Caption = \"\";\n");
    EXPECT_EQ(server("names ZMV_SystemFirmware"), "");
    server("pass ZMVBaseServer");
    // Several requests and a pass have needed the firmware adapter by now, but the warning may
    // appear once.
    EXPECT_EQ(std::ranges::count(warnings.takeLines(), "failed to create System Firmware MRA from factory!"), 1);
    // Creating the adapter has to be tried again in a later pass. Once it succeeds, both firmware
    // instances appear, although the other failures continue.
    server("set /failures/sfwMRAFactory null");
    EXPECT_EQ(server("pass ZMVBaseServer"), "ZMVBaseServer: return = 0;\n");
    EXPECT_EQ(countOccurrences("SystemFirmware:", server("names ZMV_SystemFirmware")), 2);
}

TEST_F(BaseServerTest, PublishesIdentificationLightAndSolutionName)
{
    // If the light "1" exists, its state decides and the sensor is ignored, which the first two
    // rows prove by contradicting sensor states. An undefined state gives no value, even though
    // the sensor reports 2. The sensor counts if there is no light "1": 2 means on, 1 means off,
    // and 0 gives no value.
    struct {
        char const* leds;
        int chassisSensor; // 1: off, 2: on
        char const* indicator;
    } const cases[] = {
        {R"({"1": 1})", 1, "LocationIndicator = 2;\n"},
        {R"({"1": 0})", 2, "LocationIndicator = 3;\n"},
        {R"({"1": 2})", 1, "LocationIndicator = 5;\n"},
        {R"({"1": 7})", 2, ""}, // The state 7 is undefined.
        {R"({"2": 1})", 2, "LocationIndicator = 2;\n"},
        {R"({"2": 1})", 1, "LocationIndicator = 3;\n"},
        {R"({"2": 1})", 0, ""},
    };
    server(R"(set /bmc/sensors '{"UID": {"kind": "identification light"}}')");
    for (auto const& [leds, chassisSensor, indicator] : cases) {
        server(std::string("set /bmc/leds '") + leds + "'");
        server("set /bmc/sensors/UID/states " + std::to_string(chassisSensor));
        EXPECT_EQ(selectProperties({"LocationIndicator"}, server("get " + systemPath)), indicator)
            << leds << chassisSensor;
    }
    server(R"(set /bmc/variables '{"XRHRN11": "10 03 01 00"}')");
    EXPECT_EQ(selectProperties({"IncludedInSolution", "SolutionName"}, server("get " + systemPath)),
              "IncludedInSolution = true;\nSolutionName = \"Tarvic Orbit v3.1.0\";\n");
}

TEST_F(BaseServerTest, HandlesHostNameChangeBeforeFirstPass)
{
    // ProviderStartedHostname is the only part that varies. It keeps the name that the host had
    // when the provider started, so "esx1" is expected even after the host has been renamed.
    auto const formatAutostartInstance = [](std::string const& startedHostName) {
        return "instance of ZMV_AutoStartBaseServer {\n"
               "    ProviderName = \"ZMVBaseServer\";\n"
               "    WorkerMethodNameSpace = \"root/vrt\";\n"
               "    WorkerPollInterval = 30;\n"
               "    WorkerPollIntervalStagger = 0;\n"
               "    ProviderStartedHostname = \"" +
               startedHostName + "\";\n};\n";
    };
    EXPECT_EQ(server("enumerate ZMV_AutoStartBaseServer"), formatAutostartInstance("esx1"));
    EXPECT_EQ(server("show /mp/hostName"), "\"earlier\"\n");
    server("set /host/name '\"esx2\"'");
    EXPECT_EQ(server("names ZMV_ComputerSystem"),
              "//esx2/root/vrt:ZMV_ComputerSystem.CreationClassName=\"ZMV_ComputerSystem\",Name=\"esx2\"\n");
    // Although the request above has noticed the new name, sending it is left to the next pass.
    EXPECT_EQ(server("show /mp/hostName"), "\"earlier\"\n")
        << "requests of clients don't wait for the management processor";
    server("pass ZMVBaseServer");
    EXPECT_EQ(server("show /mp/hostName"), "\"esx2\"\n");
    EXPECT_EQ(server("names ZMV_AutoStartBaseServer"),
              "//esx2/root/vrt:ZMV_AutoStartBaseServer.ProviderName=\"ZMVBaseServer\"\n");
    EXPECT_EQ(server("enumerate ZMV_AutoStartBaseServer"), formatAutostartInstance("esx1"));
}

TEST_F(BaseServerTest, HandlesConcurrentRequests)
{
    server("subscribe");
    // Counts the accepted events, because it depends on the timing how many of the 50 are refused
    // while another one waits. Each accepted event must lead to exactly one alert.
    std::atomic<int> acceptedTestEvents = 0;
    auto const repeatInThread = [this](std::string const& command) {
        // The command is captured by value. The parameter is a reference to a temporary string,
        // which is destroyed while the thread is still running.
        return std::jthread([this, command] {
            for (int i = 0; i < 50; ++i)
                server(command);
        });
    };
    {
        // The threads live in a block of their own: at its end, the destructors of std::jthread
        // wait for them, so the checks below run when all requests are finished and the counter no
        // longer changes.
        std::jthread const testEventSender([&] {
            for (int i = 0; i < 50; ++i)
                acceptedTestEvents += sendTestIndication("EventID=uint32:101") == "return = 0;\n";
        });
        std::jthread const otherThreads[] = {
            repeatInThread("pass ZMVBaseServer"),
            repeatInThread("pass ZMVBaseServer"),
            repeatInThread("pass Poster"),
            repeatInThread("enumerate ZMV_ComputerSystem"),
            repeatInThread("associators " + systemPath),
            repeatInThread("associators '//esx1/root/vrt:TEST_IPProtocolEndpoint.Name=\"vmk0\"'"),
        };
    }
    // The last test event may have been accepted after the last pass of the threads. This pass
    // sends it, so that the numbers can match.
    server("pass ZMVBaseServer");

    auto const alerts = server("alerts");
    // Two threads run passes of the same provider at the same time. If both found that an alert
    // hadn't been sent yet, it would be counted twice here.
    EXPECT_EQ(countOccurrences("Summary = \"WBEM Providers started", alerts), 1);
    EXPECT_EQ(countOccurrences("Summary = \"Thermal reboot occurred", alerts), 1);
    EXPECT_EQ(countOccurrences("Summary = \"POST errors occurred", alerts), 1);
    EXPECT_EQ(countOccurrences("Summary = \"Test Event", alerts), acceptedTestEvents);
    EXPECT_EQ(selectProperties({"OperationalStatus", "OperationalStatusClassNames"}, server("get " + systemPath)),
              "OperationalStatus = {3, 3};\n"
              "OperationalStatusClassNames = {\"ZMV_ComputerSystem\", \"TEST_Collection\"};\n");
    EXPECT_EQ(selectProperties({"InstanceID"}, server("enumerate ZMV_SystemFirmware")),
              "InstanceID = \"VRT:ZMV_SystemFirmware:1\";\nInstanceID = \"VRT:ZMV_SystemFirmware:2\";\n");
}

struct RequestPair {
    char const* name;
    // The value for the command that sets the failures: "null" for none, otherwise JSON in single
    // quotes.
    char const* failures;
    // Has to wait as long as the BMC is occupied.
    char const* blockedRequest;
    // Has to finish although the BMC is occupied and the other request is waiting.
    char const* otherRequest;
};

void PrintTo(RequestPair const& requests, std::ostream* out)
{
    *out << requests.name;
}

class BusyBmcTest : public BaseServerTest, public testing::WithParamInterface<RequestPair> {};

TEST_P(BusyBmcTest, BlocksOnlyRequestsThatNeedBmc)
{
    using namespace std::chrono_literals;
    server(std::string("set /failures ") + GetParam().failures);
    // Both passes are complete before the BMC is occupied, so the provider has already started. In
    // the case with the failure, both fail to open the BMC, and the blocked request is then a pass
    // that tries again.
    server("pass ZMVBaseServer");
    server("pass ZMVBaseServer");

    // The promises are declared before the futures, so they are destroyed after them. The
    // destructor of a future from std::async waits for its thread, and therefore no thread can use
    // a promise that no longer exists.
    std::promise<void> isBusy;
    std::promise<void> canContinue;
    // Occupies the BMC: the callback reports that it has begun and then doesn't return until the
    // test allows it.
    auto const bmc = std::async(std::launch::async, performRequest, "", "", [&] {
        isBusy.set_value();
        canContinue.get_future().wait();
        return 0;
    });
    // Without this wait, the next request could reach the BMC first and finish without being
    // blocked.
    isBusy.get_future().wait();
    auto const blockedRequest = std::async(std::launch::async, [&] { return server(GetParam().blockedRequest); });
    // A timeout is the expected result, so this time is spent in each successful run and is kept
    // short. It also lets the request reach the point where it waits before the other one begins.
    EXPECT_EQ(blockedRequest.wait_for(50ms), std::future_status::timeout);
    auto const otherRequest = std::async(std::launch::async, [&] { return server(GetParam().otherRequest); });
    // This limit can be generous, because the wait ends as soon as the request is finished.
    EXPECT_EQ(otherRequest.wait_for(5s), std::future_status::ready);
    // This line must be reached even if a check above fails, which is why these use EXPECT and not
    // ASSERT. If the function returned earlier, the destructors of the futures would wait forever
    // for the occupied BMC.
    canContinue.set_value();
}

INSTANTIATE_TEST_SUITE_P(
    , BusyBmcTest,
    testing::Values(RequestPair{"pass", "null", "pass ZMVBaseServer", "names ZMV_OperatingSystem"},
                    // Other providers call the method PostStatus in their passes. If PostStatus waited for the BMC,
                    // these passes would have to wait, too.
                    RequestPair{
                        "request for the computer system", "null", "enumerate ZMV_ComputerSystem",
                        "invoke ZMV_ComputerSystem PostStatus ClassName=string:ZMV_FanCollection Status=uint16:2"},
                    RequestPair{"pass after a failure", R"('{"BMC_open": {"*": -1}}')", "pass ZMVBaseServer",
                                "names ZMV_OperatingSystem"}));
